import { clock } from "../../../core/loop/clock";
import { run } from "../../../core/state/run";
import { scoreCombatTarget } from "../../threats/target-score";
import { isAlive, type Threat } from "../../threats/threats";

/** One target for each missile, the most urgent first. If there are fewer targets than missiles, some get several. */
export function mostUrgentTargets(count: number): Threat[] {
  const now = clock.now();
  const ranked = [...run.obstacles, ...run.enemies]
    .filter(isAlive)
    .map((threat) => ({ threat, score: scoreCombatTarget(threat, now) }))
    .filter(({ score }) => Number.isFinite(score))
    .sort((a, b) => b.score - a.score);
  if (ranked.length === 0) return [];
  return Array.from({ length: count }, (_, i) => (ranked[i % ranked.length] as (typeof ranked)[number]).threat);
}
