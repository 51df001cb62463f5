/** Stand-in for the coins on the deck, until they are built. */
import { awaited } from "./operations";

declare module "./operations" {
  interface Operations {
    /** One step of all coins. */
    updateCoins(): void;
  }
}

awaited("updateCoins", () => {});
