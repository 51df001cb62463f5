/**
 * Breaches in the deck that show how badly the carrier is damaged: they spark, then smoke, then burn. They are outside
 * the play area, so that players don't mistake them for hazards.
 */

import { on } from "../../core/moments";
import { carrierIntegrityRatio, run } from "../../core/state/run";
import { randomBetween } from "../../core/values/random";
import { drawBeam, drawBillboard } from "../../engine/effects/light-shapes";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { type DeckBreach, showDeckBreaches } from "../../engine/effects/scorch-marks";

/** The damage level rises when the carrier's integrity falls below each of these shares. */
const THRESHOLDS = [0.72, 0.45, 0.22] as const;
/** Number of open breaches by damage level. */
const BREACHES = [0, 3, 5, 8] as const;
const HEAT = [0, 0.55, 0.8, 1] as const;

/** In the order in which they open: on alternating sides, and away from the turrets on the diagonals. */
const breaches: DeckBreach[] = [0.62, 2.68, 4.42, 5.83, 1.36, 3.5, 0.02, 1.98].map((angle, i) => ({
  x: (11.4 + 0.9 * (i % 3)) * Math.cos(angle),
  z: (11.4 + 0.9 * (i % 3)) * Math.sin(angle),
  size: 5.2 + 0.6 * (i % 3),
  turn: (2 * Math.PI * i) / 5,
  heat: 1,
}));

/** 0 = intact, 1 = sparks, 2 = smoke, 3 = fire. */
type DamageLevel = 0 | 1 | 2 | 3;

function damageLevel(): DamageLevel {
  if (!run.gameRunning) return 0;
  const share = carrierIntegrityRatio();
  return THRESHOLDS.filter((threshold) => share < threshold).length as DamageLevel;
}

let level: DamageLevel = 0;

function showLevel(newLevel: DamageLevel): void {
  level = newLevel;
  for (const breach of breaches) breach.heat = HEAT[level];
  showDeckBreaches(breaches.slice(0, BREACHES[level]));
}

const smoke: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.045, growth: 0.028, life: 130, color: 0x57504c };
const spark: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", additive: true, size: 0.05, sz: 0.3, color: 0xffd166 };

/** Steps between two particles, by damage level; 0 = none. */
const INTERVALS = { spark: [0, 9, 8, 7], smoke: [0, 0, 4, 2.5] } as const;
/** Steps since the last particle. */
const elapsed = { spark: 0, smoke: 0 };
/** Particles emitted so far: the breaches take turns. */
let emitted = 0;

function isDue(kind: keyof typeof INTERVALS, frameScale: number): boolean {
  const interval = INTERVALS[kind][level] as number;
  elapsed[kind] += frameScale;
  if (interval === 0 || elapsed[kind] < interval) return false;
  elapsed[kind] %= interval;
  return true;
}

/** Emits a particle from the next breach. */
function emit(puff: PuffRequest, spread: number): void {
  const { x, z } = breaches[emitted++ % BREACHES[level]] as DeckBreach;
  puff.x = x + randomBetween(-spread, spread);
  puff.y = 0.4;
  puff.z = z + randomBetween(-spread, spread);
  emitPuff(puff);
}

let time = 0;

on("runFrame", (now, frameScale) => {
  time = now;
  const newLevel = damageLevel();
  if (newLevel !== level) showLevel(newLevel);
  if (level === 0 || frameScale === 0) return;
  if (isDue("smoke", frameScale)) {
    smoke.size = randomBetween(0.35, 0.6);
    smoke.opacity = 0.14 + 0.08 * level;
    smoke.vx = randomBetween(0, 0.012);
    emit(smoke, 0.4);
  }
  if (isDue("spark", frameScale)) {
    spark.vx = randomBetween(-0.05, 0.05);
    spark.vy = randomBetween(0.08, 0.16);
    spark.vz = randomBetween(-0.05, 0.05);
    spark.rx = randomBetween(-1.5, 1.5);
    spark.life = 40;
    emit(spark, 0.3);
  }
});

/** Flames per burning breach. */
const FLAMES = 5;
const FLAME_HEIGHT = 2.6;
const foot = { x: 0, y: 0.2, z: 0 };
const tip = { x: 0, y: 0, z: 0 };

on("draw", () => {
  for (let i = 0; i < BREACHES[level]; i++) {
    const { x, z } = breaches[i] as DeckBreach;
    const flicker = 0.85 + 0.15 * Math.sin(0.012 * time + 1.7 * i);
    foot.x = x;
    foot.z = z;
    drawBillboard("glow", foot, (1.5 + 0.5 * level) * flicker, 0xff5a1a, 0.16 + 0.1 * level);
    for (let k = 0; k < FLAMES && level === 3; k++) {
      const sway = Math.sin(0.011 * time * (1 + 0.13 * k) + 2.1 * k + i);
      foot.x = x + 0.55 * Math.sin(2.4 * k + i);
      foot.z = z + 0.55 * Math.cos(2.4 * k + i);
      tip.x = foot.x + 0.18 * sway;
      tip.y = FLAME_HEIGHT * (0.55 + 0.25 * sway + 0.08 * k);
      tip.z = foot.z;
      drawBeam("streak", foot, tip, 0.34, k % 2 ? 0xffa21a : 0xff5a1e, 0.75, 0);
    }
  }
});
