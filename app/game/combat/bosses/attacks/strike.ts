import { spotInCircle } from "../../../core/scene/space";
import type { EnemyRecord } from "../../../core/state/records";
import { run, shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { playVirizaCrash } from "../../../engine/audio/combat-sounds";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { type BossAttack, register } from "./kinds";
import {
  addMat,
  attackClock,
  banner,
  blinks,
  boom,
  DECK_Y,
  dispose,
  fade,
  flatDist,
  G,
  group,
  hurtPlayer,
  type Mark,
  mark,
  mesh,
  normMat,
  outline,
} from "./kit";
import { dangerColor } from "./palette";

interface Zone {
  x: number;
  z: number;
  r: number;
  ring: Mark;
  fill: Mark;
}

export interface Strike extends BossAttack {
  /** Milliseconds until the impact. */
  dur: number;
  zones: Zone[];
}

const RADIUS = 1.35;
/** The ship's own size counts. */
const REACH = RADIUS + 0.25;
/** Where circles may lie round the deck's centre, and their least distance. */
const FIELD = 0.85 * 7.2;
const APART = 2.3;
const MOST_DRAWS = 12;

export function startStrike(boss: EnemyRecord): Strike {
  const { x, z } = stage.player.position;
  const zones = [addZone(x, z)];
  const count = Math.min(6, 2 + boss.phase + (run.levelIndex >= 7 ? 1 : 0));
  while (zones.length < count) {
    const spot = findSpot(zones);
    zones.push(addZone(spot.x, spot.z));
  }
  banner("Warning", "Viriza Strike");
  playNoiseBurst(0.25, 0.05, 700, "bandpass");
  const dur = boss.phase >= 3 ? 1450 : 1700;
  return { kind: "strike", boss, t0: attackClock.now, keepAfterBoss: true, dur, zones };
}

function findSpot(zones: readonly Zone[]): { x: number; z: number } {
  let spot = spotInCircle(FIELD);
  for (let draws = 1; draws < MOST_DRAWS && zones.some((zone) => flatDist(zone, spot) < APART); draws++) {
    spot = spotInCircle(FIELD);
  }
  return spot;
}

function addZone(x: number, z: number): Zone {
  const fill = mark(G.disc(), normMat(dangerColor("fill"), 0.35), x, z);
  fill.scale.setScalar(0.01);
  return { x, z, r: RADIUS, fill, ring: outline(normMat(dangerColor("zone"), 0.95), x, z, RADIUS) };
}

function stepStrike({ boss, t0, dur, zones }: Strike): boolean {
  const past = (attackClock.now - t0) / dur;
  if (past < 1) {
    for (const { ring, fill } of zones) {
      fill.scale.setScalar(RADIUS * Math.max(0.02, past));
      fill.material.opacity = 0.3 + 0.25 * past;
      ring.material.opacity = blinks(0.03) ? 1 : 0.82;
    }
    return false;
  }
  for (const zone of zones) burst(zone, boss);
  shakeCamera(0.22);
  playVirizaCrash(0.9);
  return true;
}

function burst({ x, z }: Zone, boss: EnemyRecord): void {
  boom({ x, y: DECK_Y + 0.2, z }, 0xff6a3a, 1.2);
  const column = mesh(G.bolt(), addMat(0xffb07a, 0.9));
  column.scale.set(1.2, 9, 1.2);
  column.position.set(x, DECK_Y, z);
  group.add(column);
  fade(column, 260);
  if (flatDist(stage.player.position, { x, z }) >= REACH) return;
  hurtPlayer(24 + 4 * boss.phase, "Viriza strike! Move out of the marked circles.", boss);
}

register<Strike>("strike", {
  from: { sector: 1, phase: 1 },
  start: startStrike,
  step: stepStrike,
  cleanup({ zones }) {
    for (const { ring, fill } of zones) {
      dispose(ring);
      dispose(fill);
    }
  },
});
