/** Sweeping Beam: an area around the player lights up, then a beam sweeps it from one side to the other. */

import { MathUtils } from "three";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { random } from "../../../core/values/random";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitParticles } from "../../../engine/effects/emitters";
import {
  addMat,
  ageOf,
  attackClock,
  banner,
  DECK_Y,
  dispose,
  type EffectMesh,
  G,
  group,
  hurtPlayer,
  isBlinkOn,
  mesh,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { type BossAttack, register } from "./registry";
import { sectorShape } from "./shapes";

export interface Beam extends BossAttack {
  /** Length of the warning, in ms. */
  tele: number;
  /** Length of the sweep after it, in ms. */
  sweep: number;
  /** The bearings where the sweep starts and ends, in radians from +x toward +z. */
  from: number;
  to: number;
  len: number;
  wedge: EffectMesh;
  line: EffectMesh;
  beam: EffectMesh;
  core: EffectMesh;
  /** Whether it has hit the ship. Each beam hits only once, even if the player dashes through it unharmed. */
  hit: boolean;
}

const LENGTH = 16;
/** Half the width in which it hits the ship. */
const HIT_DISTANCE = 0.5;

/** The bearing from a boss to the player's ship. */
export function bearingToShip({ mesh: { position } }: EnemyRecord): number {
  const ship = stage.player.position;
  return Math.atan2(ship.z - position.z, ship.x - position.x);
}

/** Rotates a mesh that points along +x to a bearing. */
function aim(object: EffectMesh, bearing: number): void {
  object.rotation.y = -bearing;
}

/** `side` is 1 to sweep toward greater bearings, -1 for the other way. */
export function startBeam(boss: EnemyRecord, side = random() < 0.5 ? -1 : 1): Beam {
  const center = bearingToShip(boss);
  const isLastPhase = boss.phase >= 3;
  const half = MathUtils.degToRad(isLastPhase ? 65 : 52);
  const from = center - half * side;
  const to = center + half * side;
  const parts = {
    wedge: mesh(sectorShape([0, LENGTH], [from, to]), normMat(dangerColor("wedge"), 0.12)),
    line: mesh(G.beamCore(), normMat(dangerColor("line"), 0.9)),
    beam: mesh(G.beam(), addMat(0xff3a2a, 0)),
    core: mesh(G.beamCore(), addMat(0xffffff, 0)),
  };
  parts.line.scale.x = LENGTH;
  parts.beam.scale.set(LENGTH, 1.6, 1.6);
  parts.core.scale.set(LENGTH, 1.4, 1.4);
  aim(parts.line, from);
  group.add(...Object.values(parts));
  banner("Warning", "Sweeping Beam");
  playNoiseBurst(0.35, 0.05, 1600, "bandpass");
  const times = { t0: attackClock.now, tele: 1300, sweep: isLastPhase ? 1300 : 1600 };
  const beam = { kind: "beam", boss, ...times, from, to, len: LENGTH, ...parts, hit: false };
  followBoss(beam);
  return beam;
}

/** Keeps the beam's start at its boss. */
function followBoss({ boss, wedge, line, beam, core }: Beam): void {
  const { x, z } = boss.mesh.position;
  wedge.position.set(x, DECK_Y, z);
  for (const part of [line, beam, core]) part.position.set(x, SHIP_SEEN_HEIGHT, z);
}

function stepBeam(attack: Beam): boolean {
  const { tele: warningMs, sweep: sweepMs, from, to, wedge, line, beam, core } = attack;
  followBoss(attack);
  const age = ageOf(attack);
  if (age < warningMs) {
    line.material.opacity = isBlinkOn(0.03) ? 0.95 : 0.4;
    wedge.material.opacity = 0.12 + (0.14 * age) / warningMs;
    return false;
  }
  const progress = (age - warningMs) / sweepMs;
  if (progress >= 1) return true;
  const bearing = from + (to - from) * progress;
  line.visible = false;
  wedge.material.opacity = 0.08;
  beam.material.opacity = 0.75;
  core.material.opacity = 0.95;
  aim(beam, bearing);
  aim(core, bearing);
  beam.scale.y = beam.scale.z = 1.6 + 0.3 * Math.sin(0.08 * attackClock.now);
  if (!attack.hit) hitShip(attack, bearing);
  if (random() < 0.5) emitSpark(attack, bearing);
  return false;
}

function hitShip(attack: Beam, bearing: number): void {
  const { boss, len } = attack;
  const ship = stage.player.position;
  const x = ship.x - boss.mesh.position.x;
  const z = ship.z - boss.mesh.position.z;
  const along = x * Math.cos(bearing) + z * Math.sin(bearing);
  const aside = Math.abs(z * Math.cos(bearing) - x * Math.sin(bearing));
  if (along <= 0 || along >= len || aside >= HIT_DISTANCE) return;
  attack.hit = true;
  hurtPlayer(26 + 4 * boss.phase, "Sweeping beam! Dash through it or stay out of the marked zone.", boss);
}

const sparkPosition = { x: 0, y: DECK_Y + 0.2, z: 0 };

function emitSpark({ boss: { mesh: ship } }: Beam, bearing: number): void {
  sparkPosition.x = ship.position.x + 8 * Math.cos(bearing);
  sparkPosition.z = ship.position.z + 8 * Math.sin(bearing);
  emitParticles(sparkPosition, 1, 0xff6a3a, true);
}

register<Beam>("beam", {
  from: { sector: 3, phase: 2 },
  start: startBeam,
  step: stepBeam,
  cleanup({ wedge, line, beam, core }) {
    for (const part of [wedge, line, beam, core]) dispose(part);
  },
});
