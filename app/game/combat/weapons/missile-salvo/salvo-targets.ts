/** Whom a salvo goes for. */

import { clock } from "../../../core/loop/clock";
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { isAlive, type Threat } from "../../threats/threats";

/** A target for each of so many missiles, the most urgent first; where there are fewer, they get more than one. */
export function mostUrgentTargets(count: number): Threat[] {
  const now = clock.now();
  const ranked = [...run.obstacles, ...run.enemies]
    .filter(isAlive)
    .map((threat) => ({ threat, score: ops.scoreCombatTarget(threat, now) }))
    .filter(({ score }) => Number.isFinite(score))
    .sort((a, b) => b.score - a.score);
  if (ranked.length === 0) return [];
  return Array.from({ length: count }, (_, i) => (ranked[i % ranked.length] as (typeof ranked)[number]).threat);
}
