/** Stand-ins for the boss HUD and coins, until they are built. */
import { awaited } from "./operations";

// Enemy ships

declare module "./operations" {
  interface Operations {
    /** Steadies every boss and puts the boss HUD right. */
    fixVirizaBossControlAndUiV40(): { bosses: number; version: string };
  }
}

awaited("fixVirizaBossControlAndUiV40", () => ({ bosses: 0, version: "" }));

// Coins

declare module "./operations" {
  interface Operations {
    /** One step of all coins. */
    updateCoins(): void;
  }
}

awaited("updateCoins", () => {});
