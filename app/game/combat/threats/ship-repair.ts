/** What capsules, abilities and passives give back to the ship in flight. */
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";

interface Repair {
  hull?: number;
  armor?: number;
}

declare module "../../core/operations" {
  interface Operations {
    /** Gives back hull and armour, up to the full, and says how much it was. */
    mendShip(repair: Repair): Required<Repair>;
  }
}

define("mendShip", ({ hull = 0, armor = 0 }) => {
  const gain = {
    hull: Math.max(0, Math.min(hull, ops.getMaxHealth() - run.playerHealth)),
    armor: Math.max(0, Math.min(armor, ops.getMaxArmor() - run.playerArmor)),
  };
  run.playerHealth += gain.hull;
  run.playerArmor += gain.armor;
  return gain;
});
