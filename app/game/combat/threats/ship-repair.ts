/** What capsules, abilities and passives give back to the ship in flight. */

import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";

interface Repair {
  hull?: number;
  armor?: number;
}

/** Gives back hull and armour, up to the full, and says how much it was. */
export function mendShip({ hull = 0, armor = 0 }: Repair): Required<Repair> {
  const gain = {
    hull: Math.max(0, Math.min(hull, ops.getMaxHealth() - run.playerHealth)),
    armor: Math.max(0, Math.min(armor, ops.getMaxArmor() - run.playerArmor)),
  };
  run.playerHealth += gain.hull;
  run.playerArmor += gain.armor;
  return gain;
}

exposeToConsole({ mendShip });
