/** How a boss's volleys spread. */
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { PLAIN_VOLLEY, VOLLEYS } from "./volleys.data";

const LAST_PHASE = 3;

/** The sideways offset of each shot in a boss's next volley. */
export function volleyOf(
  { projectileStyle: style, phase, orbitAngle }: Pick<EnemyRecord, "projectileStyle" | "phase" | "orbitAngle">,
  now: number,
): readonly number[] {
  if (style === "spiral") return spiral(phase, 0.1 * Math.sin(0.004 * now + orbitAngle));
  return (style && VOLLEYS[style]?.[phase >= LAST_PHASE ? 1 : 0]) || PLAIN_VOLLEY;
}

/** The outer shots sway together, the middle one flies straight at the target. */
function spiral(phase: number, sway: number): readonly number[] {
  const reach = 0.22 + 0.04 * (phase - 1);
  return [sway - reach, 0, sway + reach];
}

wrap("getEnemyProjectileSpreads", "boss-volleys", (next) => (enemy, now) => {
  return enemy.isBoss ? volleyOf(enemy, now) : next(enemy, now);
});

on("enemyFires", ({ isBoss, mesh, color, phase }) => {
  if (isBoss) emitEnergyRing(mesh.position, color, 0.48 + 0.06 * phase, 0.035);
});
