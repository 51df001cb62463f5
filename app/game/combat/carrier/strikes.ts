/** What the carrier's systems aim at, and how they hurt it. */

import { ops } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { hurtThreat, isAlive, type Threat } from "../threats/threats";

/** What reaches a boss. */
const BOSS_SHARE = 0.72;

/** The meteor or ship nearest to the pilot, within a range; of equally near ones the first. */
export function nearestThreat(range: number): Threat | null {
  let nearest: Threat | null = null;
  let least = range;
  for (const threat of [...run.obstacles, ...run.enemies.filter(hasArrived)]) {
    const distance = threat.mesh.position.distanceTo(stage.player.position);
    if (nearest ? distance >= least : distance > least) continue;
    nearest = threat;
    least = distance;
  }
  return nearest;
}

export function hitThreat(threat: Threat, amount: number, color: number): void {
  if (threat.type !== "viriza" || threat.isBoss) {
    hurtThreat(threat, amount, color, BOSS_SHARE);
    return;
  }
  if (!isAlive(threat)) return;
  const hit = ops.applyCombatDamage(threat, amount, color);
  flashCombatTarget(threat.mesh);
  ops.spawnFloatingDamageText(threat.mesh.position, hit.damage, hit.critical, hit.color);
  ops.hurtViriza(threat, hit.damage, hit.color, 5, 1200);
}
