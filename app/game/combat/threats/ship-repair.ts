/** Repairs to the player's ship during a run, from capsules, abilities and passives. */
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";

interface Repair {
  hull?: number;
  armor?: number;
}

/** Restores hull and armour up to their maximum, and returns how much was restored. */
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
