/** Shockwave: a ring of fire spreads from the boss, with one gap to fly through. */
import { AdditiveBlending, Sprite, SpriteMaterial, type Vector3 } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { linearColor } from "../../../core/scene/linear-colour";
import type { EnemyRecord } from "../../../core/state/records";
import { shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { wrapAngle } from "../../../core/values/math";
import { random } from "../../../core/values/random";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { getGlowTexture } from "../../../engine/effects/shared-materials";
import { bearingToShip } from "./beam";
import {
  ageOf,
  attackClock,
  banner,
  boom,
  DECK_Y,
  dispose,
  type EffectMesh,
  flatDist,
  group,
  hurtPlayer,
  isBlinkOn,
  mesh,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { type BossAttack, register } from "./registry";
import { sectorShape, waveShape } from "./shapes";

interface Shockwave extends BossAttack {
  /** Length of the warning, in ms. */
  tele: number;
  /** How long the ring grows after it, in ms. */
  grow: number;
  /** The ring's final radius. */
  maxR: number;
  /** The bearing of the gap's middle, in radians. */
  gapAt: number;
  /** The gap's width, in radians. */
  gap: number;
  ring: EffectMesh;
  gapMark: EffectMesh;
  /** Marks the safe lane through the gap. */
  lane: EffectMesh;
  glow: Sprite;
  center: Vector3;
  /** Whether it has hit the ship. Each wave hits only once, even if the player dashes over it unharmed. */
  hit: boolean;
  /** Whether the ring is growing. Its centre then no longer follows the boss. */
  slam: boolean;
}

const MAX_RADIUS = 14;
const GAP = (62 * Math.PI) / 180;
/** The middle of the ring's band, as a share of its radius. */
const BAND_MIDDLE = 0.965;
/** The ring hits the ship within this distance of that. */
const HIT_DISTANCE = 0.42;

function startRing(boss: EnemyRecord): Shockwave {
  const side = random() < 0.5 ? -1 : 1;
  const gapAt = bearingToShip(boss) + side * Math.PI * (0.35 + 0.4 * random());
  const sides = [gapAt - GAP / 2, gapAt + GAP / 2] as const;
  const ring = mesh(waveShape(gapAt, GAP), normMat(dangerColor("ring"), 0));
  const gapMark = mesh(sectorShape([0.55, 1], sides, { lines: 1.6, width: 0.02 }), normMat(dangerColor("gap"), 0.7));
  const lane = mesh(sectorShape([1.5, MAX_RADIUS], sides), normMat(dangerColor("gap"), 0.16));
  gapMark.scale.setScalar(4.5);
  const glow = new Sprite(
    new SpriteMaterial({
      map: getGlowTexture(),
      color: linearColor(0xff5a2a),
      opacity: 0,
      blending: AdditiveBlending,
      depthWrite: false,
      toneMapped: false,
    }),
  );
  glow.renderOrder = DRAW_ORDER.warning;
  glow.scale.setScalar(4);
  group.add(ring, gapMark, lane, glow);
  banner("Warning", "Shockwave - find the gap", "#ff8a3a");
  playNoiseBurst(0.3, 0.06, 420, "lowpass");
  return {
    kind: "ring",
    boss,
    t0: attackClock.now,
    tele: 1100,
    grow: 2500,
    maxR: MAX_RADIUS,
    gapAt,
    gap: GAP,
    ring,
    gapMark,
    lane,
    glow,
    center: boss.mesh.position.clone(),
    hit: false,
    slam: false,
  };
}

function stepRing(wave: Shockwave): boolean {
  const { tele: warningMs, grow: growMs } = wave;
  const age = ageOf(wave);
  if (age < warningMs) {
    showWarning(wave, age / warningMs);
    return false;
  }
  const progress = (age - warningMs) / growMs;
  if (progress >= 1) return true;
  const { ring, gapMark, glow, center } = wave;
  if (!wave.slam) {
    wave.slam = true;
    boom({ x: center.x, y: DECK_Y + 0.3, z: center.z }, 0xff6a3a, 1.6);
    shakeCamera(0.25);
  }
  const radius = 1 + (wave.maxR - 1) * progress;
  ring.scale.setScalar(radius);
  ring.material.opacity = 0.85 * (1 - 0.4 * progress);
  gapMark.scale.setScalar(radius + 1.2);
  gapMark.material.opacity = 0.6 * (1 - 0.7 * progress);
  glow.material.opacity = Math.max(0, 0.6 - 2 * progress);
  if (!wave.hit) hitShip(wave, radius);
  return false;
}

/** Animates the warning, which follows the boss. */
function showWarning({ boss, ring, gapMark, lane, glow, center }: Shockwave, progress: number): void {
  center.copy(boss.mesh.position);
  glow.position.copy(center);
  ring.position.set(center.x, DECK_Y + 0.02, center.z);
  gapMark.position.copy(ring.position);
  lane.position.copy(ring.position);
  glow.material.opacity = 0.3 + 0.5 * progress * (isBlinkOn(0.04) ? 1 : 0.6);
  gapMark.material.opacity = 0.55 + 0.3 * Math.sin(0.02 * attackClock.now);
  ring.scale.setScalar(1.6);
  ring.material.opacity = isBlinkOn(0.03) ? 0.9 : 0.5;
}

function hitShip(wave: Shockwave, radius: number): void {
  const { boss, center, gapAt, gap } = wave;
  const ship = stage.player.position;
  if (Math.abs(flatDist(ship, center) - BAND_MIDDLE * radius) >= HIT_DISTANCE) return;
  const aside = Math.atan2(ship.z - center.z, ship.x - center.x) - gapAt;
  if (Math.abs(wrapAngle(aside)) <= gap / 2) return;
  wave.hit = true;
  hurtPlayer(30 + 4 * boss.phase, "Shockwave! Fly through the green gap or dash over it.", boss);
}

register<Shockwave>("ring", {
  from: { sector: 5, phase: 3 },
  start: startRing,
  step: stepRing,
  cleanup({ ring, gapMark, lane, glow }) {
    for (const part of [ring, gapMark, lane, glow]) dispose(part);
  },
});
