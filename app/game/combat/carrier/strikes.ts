/** How the carrier's systems pick their targets and damage them. */

import { ops } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { hurtViriza } from "../threats/hurt-meteor";
import { hurtThreat, isAlive, type Threat } from "../threats/threats";

/** The share of the damage that bosses take. */
const BOSS_SHARE = 0.72;

/** The meteor or enemy ship nearest to the player's ship, within a range. */
export function nearestThreat(range: number): Threat | null {
  let nearest: Threat | null = null;
  let least = range;
  for (const threat of [...run.obstacles, ...run.enemies.filter(hasArrived)]) {
    const distance = threat.mesh.position.distanceTo(stage.player.position);
    if (distance >= least) continue;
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
  hurtViriza(threat, hit.damage, hit.color, 5, 1200);
}
