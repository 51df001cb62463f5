/** Publishes power-ups, grazes and rams for the console and the tests. */
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { grazeCount } from "./close-calls";
import { ramCount } from "./dash-ram";
import { fightTime, isOn, turnOn } from "./power-ups/active";
import { type Capsule, capsules, dropCapsule, pickPowerUp } from "./power-ups/capsules";
import { POWER_UPS, type PowerUpId } from "./power-ups/power-ups.data";

declare module "../../core/services" {
  interface Services {
    virizaGameplayV3: {
      version: string;
      types: typeof POWER_UPS;
      isOn(id: PowerUpId): boolean;
      /** Activates a power-up without a capsule. */
      give(id: PowerUpId): void;
      /** Drops a capsule on the deck, a random one by default. */
      drop(id?: PowerUpId, x?: number, z?: number): void;
      capsules(): Pick<Capsule, "type" | "x" | "z">[];
      /** Grazes and rams since the page was opened. `simTime` is the time spent fighting in this run, in ms. */
      stats(): { grazes: number; rams: number; simTime: number };
    };
  }
}

publish("virizaGameplayV3", {
  version: "1.3.13",
  types: POWER_UPS,
  isOn,
  give(id) {
    if (!POWER_UPS.some((row) => row.id === id)) return;
    turnOn(id);
    ops.updateHud();
  },
  drop: (id = pickPowerUp(), x = 0, z = 0) => dropCapsule(id, { x, z }),
  capsules: () => capsules.map(({ type, x, z }) => ({ type, x, z })),
  stats: () => ({ grazes: grazeCount(), rams: ramCount(), simTime: Math.round(fightTime()) }),
});
