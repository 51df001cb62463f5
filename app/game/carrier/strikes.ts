/** What the carrier's systems aim at, and how they hurt it. */
import { hurtThreat, type Threat } from "../combat/threats";
import { run } from "../core/run";
import { hasArrived } from "../core/space";
import { stage } from "../core/stage";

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
  hurtThreat(threat, amount, color, BOSS_SHARE);
}
