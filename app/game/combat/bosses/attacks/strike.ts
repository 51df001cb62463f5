/** Viriza Strike: meteors hit marked circles on the deck, one of them right under the player's ship. */
import { randomPointOnDisc } from "../../../core/scene/space";
import type { EnemyRecord } from "../../../core/state/records";
import { run, shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { playVirizaCrash } from "../../../engine/audio/combat-sounds";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import {
  addDangerCircle,
  addMarking,
  addMat,
  ageOf,
  attackClock,
  banner,
  boom,
  DECK_Y,
  dispose,
  type EffectMesh,
  fade,
  flatDist,
  G,
  group,
  hurtPlayer,
  isBlinkOn,
  mesh,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { type BossAttack, register } from "./registry";

interface Zone {
  x: number;
  z: number;
  r: number;
  ring: EffectMesh;
  fill: EffectMesh;
}

export interface Strike extends BossAttack {
  /** Time until the impact, in ms. */
  dur: number;
  zones: Zone[];
}

const RADIUS = 1.35;
/** The ship is hit a little beyond the circle, because of its size. */
const HIT_RADIUS = RADIUS + 0.25;
/** The circles lie within this radius around the deck's centre. */
const FIELD_RADIUS = 0.85 * 7.2;
/** The minimum distance between two circles, as long as it takes no more attempts than this to find a place. */
const MIN_DISTANCE = 2.3;
const MAX_ATTEMPTS = 12;

export function startStrike(boss: EnemyRecord): Strike {
  const { x, z } = stage.player.position;
  const zones = [addZone(x, z)];
  // Phase 1 in an early sector gives 3 circles, and phase 3 from level index 7 on gives 6, which
  // is also the cap. The circle under the ship counts toward this number.
  const count = Math.min(6, 2 + boss.phase + (run.levelIndex >= 7 ? 1 : 0));
  while (zones.length < count) {
    const spot = findSpot(zones);
    zones.push(addZone(spot.x, spot.z));
  }
  banner("Warning", "Viriza Strike");
  playNoiseBurst(0.25, 0.05, 700, "bandpass");
  const dur = boss.phase >= 3 ? 1450 : 1700;
  // `keepAfterBoss` lets `stepAttack()` go on stepping the strike when the boss is no longer
  // alive, so the meteors still land. The warning time is fixed here: a phase change during the
  // warning doesn't shorten it.
  return { kind: "strike", boss, t0: attackClock.now, keepAfterBoss: true, dur, zones };
}

function findSpot(zones: readonly Zone[]): { x: number; z: number } {
  let spot = randomPointOnDisc(FIELD_RADIUS);
  // The first draw counts as attempt 1, so at most 11 more follow. The last spot is returned even
  // if it is too close to another circle, which guarantees that the search ends on a crowded deck.
  for (
    let attempts = 1;
    attempts < MAX_ATTEMPTS && zones.some((zone) => flatDist(zone, spot) < MIN_DISTANCE);
    attempts++
  ) {
    spot = randomPointOnDisc(FIELD_RADIUS);
  }
  return spot;
}

function addZone(x: number, z: number): Zone {
  const fill = addMarking(G.disc(), normMat(dangerColor("fill"), 0.35), x, z);
  fill.scale.setScalar(0.01);
  return { x, z, r: RADIUS, fill, ring: addDangerCircle(normMat(dangerColor("zone"), 0.95), x, z, RADIUS) };
}

function stepStrike(strike: Strike): boolean {
  const { boss, dur: warningMs, zones } = strike;
  // Runs from 0 to 1 over the warning. Halfway, at 850 of 1700 ms, the fill has a scale of 0.675
  // and an opacity of 0.425, and it reaches the ring just as the meteors hit.
  const progress = ageOf(strike) / warningMs;
  if (progress < 1) {
    for (const { ring, fill } of zones) {
      fill.scale.setScalar(RADIUS * Math.max(0.02, progress));
      fill.material.opacity = 0.3 + 0.25 * progress;
      ring.material.opacity = isBlinkOn(0.03) ? 1 : 0.82;
    }
    return false;
  }
  for (const zone of zones) explode(zone, boss);
  shakeCamera(0.22);
  playVirizaCrash(0.9);
  // Makes `stepAttack()` end the attack, which runs `cleanup` below.
  return true;
}

function explode({ x, z }: Zone, boss: EnemyRecord): void {
  boom({ x, y: DECK_Y + 0.2, z }, 0xff6a3a, 1.2);
  const column = mesh(G.bolt(), addMat(0xffb07a, 0.9));
  column.scale.set(1.2, 9, 1.2);
  column.position.set(x, DECK_Y, z);
  group.add(column);
  fade(column, 260);
  // Tested once per circle at the moment of impact. Circles 2.3 apart have overlapping hit areas,
  // so a ship between them can be hit by both.
  if (flatDist(stage.player.position, { x, z }) >= HIT_RADIUS) return;
  // 28 damage in phase 1 and 36 in phase 3, by the boss's phase at impact.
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
