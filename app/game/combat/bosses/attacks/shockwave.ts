/** Shockwave: a ring of fire runs outward from the boss, with one gap to fly through. */
import { AdditiveBlending, Sprite, SpriteMaterial, type Vector3 } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { lightOf } from "../../../core/scene/light-colour";
import type { EnemyRecord } from "../../../core/state/records";
import { shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { random } from "../../../core/values/random";
import { shortTurn } from "../../../core/values/rounding";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { getGlowTexture } from "../../../engine/effects/shared-looks";
import { bearingToShip } from "./beam";
import { type BossAttack, register } from "./kinds";
import {
  attackClock,
  banner,
  blinks,
  boom,
  DECK_Y,
  dispose,
  flatDist,
  group,
  hurtPlayer,
  type Mark,
  mesh,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { sectorShape, waveShape } from "./shapes";

interface Shockwave extends BossAttack {
  /** Milliseconds of the warning, and of the wave's way. */
  tele: number;
  grow: number;
  maxR: number;
  /** Bearing of the gap's middle, and its width, in radians. */
  gapAt: number;
  gap: number;
  ring: Mark;
  gapMark: Mark;
  /** The way through the gap, out to where the wave ends. */
  lane: Mark;
  glow: Sprite;
  center: Vector3;
  /** It hurts once at most, and a dash over it has used that up. */
  hit: boolean;
  /** It has left the boss, and its centre stays. */
  slam: boolean;
}

const MOST = 14;
const GAP = (62 * Math.PI) / 180;
/** The wave hurts this far to both sides of its middle, which is at this share of its radius. */
const REACH = 0.42;
const MIDDLE = 0.965;

function startRing(boss: EnemyRecord): Shockwave {
  const side = random() < 0.5 ? -1 : 1;
  const gapAt = bearingToShip(boss) + side * Math.PI * (0.35 + 0.4 * random());
  const sides = [gapAt - GAP / 2, gapAt + GAP / 2] as const;
  const ring = mesh(waveShape(gapAt, GAP), normMat(dangerColor("ring"), 0));
  const gapMark = mesh(sectorShape([0.55, 1], sides, { lines: 1.6, width: 0.02 }), normMat(dangerColor("gap"), 0.7));
  const lane = mesh(sectorShape([1.5, MOST], sides), normMat(dangerColor("gap"), 0.16));
  gapMark.scale.setScalar(4.5);
  const glow = new Sprite(
    new SpriteMaterial({
      map: getGlowTexture(),
      color: lightOf(0xff5a2a),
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
    maxR: MOST,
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
  const t = attackClock.now - wave.t0;
  if (t < wave.tele) {
    gather(wave, t / wave.tele);
    return false;
  }
  const past = (t - wave.tele) / wave.grow;
  if (past >= 1) return true;
  const { ring, gapMark, glow, center } = wave;
  if (!wave.slam) {
    wave.slam = true;
    boom({ x: center.x, y: DECK_Y + 0.3, z: center.z }, 0xff6a3a, 1.6);
    shakeCamera(0.25);
  }
  const radius = 1 + (wave.maxR - 1) * past;
  ring.scale.setScalar(radius);
  ring.material.opacity = 0.85 * (1 - 0.4 * past);
  gapMark.scale.setScalar(radius + 1.2);
  gapMark.material.opacity = 0.6 * (1 - 0.7 * past);
  glow.material.opacity = Math.max(0, 0.6 - 2 * past);
  if (!wave.hit) strike(wave, radius);
  return false;
}

/** The warning goes along with the boss. */
function gather({ boss, ring, gapMark, lane, glow, center }: Shockwave, past: number): void {
  center.copy(boss.mesh.position);
  glow.position.copy(center);
  ring.position.set(center.x, DECK_Y + 0.02, center.z);
  gapMark.position.copy(ring.position);
  lane.position.copy(ring.position);
  glow.material.opacity = 0.3 + 0.5 * past * (blinks(0.04) ? 1 : 0.6);
  gapMark.material.opacity = 0.55 + 0.3 * Math.sin(0.02 * attackClock.now);
  ring.scale.setScalar(1.6);
  ring.material.opacity = blinks(0.03) ? 0.9 : 0.5;
}

function strike(wave: Shockwave, radius: number): void {
  const { boss, center, gapAt, gap } = wave;
  const ship = stage.player.position;
  if (Math.abs(flatDist(ship, center) - MIDDLE * radius) >= REACH) return;
  const aside = Math.atan2(ship.z - center.z, ship.x - center.x) - gapAt;
  if (Math.abs(shortTurn(aside)) <= gap / 2) return;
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
