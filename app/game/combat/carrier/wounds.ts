/**
 * The carrier's wounds: the worse it is hurt, the more of its deck is torn open, and the breaches spark, smoke and burn.
 * They lie round the play area, where nobody takes them for a danger to the ship.
 */

import { on } from "../../core/moments";
import { carrierShare, run } from "../../core/state/run";
import { randomBetween } from "../../core/values/random";
import { draw, face } from "../../engine/effects/lights";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { showWounds, type Wound } from "../../engine/effects/scorch-marks";

/** Below these shares of its integrity the carrier sparks, smokes and burns. */
const LEVELS = [0.72, 0.45, 0.22] as const;
/** Breaches that are open at each level. */
const BREACHES = [0, 3, 5, 8] as const;
const HEAT = [0, 0.55, 0.8, 1] as const;

const AROUND = 2 * Math.PI;
/** Neighbours open one after another on different sides, clear of the turrets on the diagonals. */
const breaches: Wound[] = [0.62, 2.68, 4.42, 5.83, 1.36, 3.5, 0.02, 1.98].map((angle, i) => ({
  x: (11.4 + 0.9 * (i % 3)) * Math.cos(angle),
  z: (11.4 + 0.9 * (i % 3)) * Math.sin(angle),
  size: 5.2 + 0.6 * (i % 3),
  turn: (AROUND * i) / 5,
  heat: 1,
}));

/** How badly the carrier is hurt, 0 to 3. */
function woundLevel(): 0 | 1 | 2 | 3 {
  if (!run.gameRunning) return 0;
  const share = carrierShare();
  return LEVELS.filter((limit) => share < limit).length as 0 | 1 | 2 | 3;
}

let level: 0 | 1 | 2 | 3 = 0;

function open(newLevel: typeof level): void {
  level = newLevel;
  for (const breach of breaches) breach.heat = HEAT[level];
  showWounds(breaches.slice(0, BREACHES[level]));
}

const smoke: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.045, growth: 0.028, life: 130, color: 0x57504c };
const spark: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", additive: true, size: 0.05, sz: 0.3, color: 0xffd166 };

/** Steps from puff to puff, by level; each comes out of the next breach. */
const GAPS = { spark: [0, 9, 8, 7], smoke: [0, 0, 4, 2.5] } as const;
const waited = { spark: 0, smoke: 0 };
let turn = 0;

function isDue(kind: keyof typeof GAPS, frameScale: number): boolean {
  const gap = GAPS[kind][level] as number;
  waited[kind] += frameScale;
  if (gap === 0 || waited[kind] < gap) return false;
  waited[kind] %= gap;
  return true;
}

/** Lets a puff come out of a breach. */
function emit(puff: PuffRequest, spread: number): void {
  const { x, z } = breaches[turn++ % BREACHES[level]] as Wound;
  puff.x = x + randomBetween(-spread, spread);
  puff.y = 0.4;
  puff.z = z + randomBetween(-spread, spread);
  emitPuff(puff);
}

let time = 0;

on("runFrame", (now, frameScale) => {
  time = now;
  const present = woundLevel();
  if (present !== level) open(present);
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

/** Tongues of fire over each breach of a carrier that burns, and how high they are. */
const TONGUES = 5;
const HEIGHT = 2.6;
const foot = { x: 0, y: 0.2, z: 0 };
const tip = { x: 0, y: 0, z: 0 };

on("draw", () => {
  for (let i = 0; i < BREACHES[level]; i++) {
    const { x, z } = breaches[i] as Wound;
    const flicker = 0.85 + 0.15 * Math.sin(0.012 * time + 1.7 * i);
    foot.x = x;
    foot.z = z;
    face("glow", foot, (1.5 + 0.5 * level) * flicker, 0xff5a1a, 0.16 + 0.1 * level);
    for (let k = 0; k < TONGUES && level === 3; k++) {
      const beat = Math.sin(0.011 * time * (1 + 0.13 * k) + 2.1 * k + i);
      foot.x = x + 0.55 * Math.sin(2.4 * k + i);
      foot.z = z + 0.55 * Math.cos(2.4 * k + i);
      tip.x = foot.x + 0.18 * beat;
      tip.y = HEIGHT * (0.55 + 0.25 * beat + 0.08 * k);
      tip.z = foot.z;
      draw("streak", foot, tip, 0.34, k % 2 ? 0xffa21a : 0xff5a1e, 0.75, 0);
    }
  }
});
