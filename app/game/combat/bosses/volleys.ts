/** A boss's volleys: how they spread, and the warning before each. */

import { speak } from "../../core/browser/spoken";
import { on } from "../../core/moments";
import { define, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { PLAIN_VOLLEY, VOLLEYS } from "./volleys.data";

const LAST_PHASE = 3;

export function volleyOf(
  { projectileStyle: style, phase, orbitAngle }: Pick<EnemyRecord, "projectileStyle" | "phase" | "orbitAngle">,
  now: number,
): readonly number[] {
  if (style === "spiral") return spiral(phase, 0.1 * Math.sin(0.004 * now + orbitAngle));
  return (style && VOLLEYS[style]?.[phase >= LAST_PHASE ? 1 : 0]) || PLAIN_VOLLEY;
}

/** The outer shots sway together; the middle one stays on aim. */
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

define("warnBossAttack", ({ bossProfile, projectileStyle, mesh, color }) => {
  const style = projectileStyle || "pulse";
  const title = (style[0] as string).toUpperCase() + style.slice(1);
  speak(`${bossProfile?.name ?? "Boss"} charging ${title} volley.`, 900);
  emitEnergyRing(mesh.position, color, 0.72, 0.055);
  playNoiseBurst(0.1, 0.035, 1400, "bandpass");
});
