/** What passes the ship by a hair pays: an enemy's shot that just misses, a meteor whose blast ends right before the ship. */

import type { Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { services } from "../../core/services";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { EnemyProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { roundUp } from "../../core/values/rounding";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { flash, sparks } from "../../engine/effects/flashes";
import { ramMeteors } from "./dash-ram";

declare module "../../core/state/records" {
  interface EnemyProjectileRecord {
    /** How near it has come to the ship since it is close; each shot pays once. */
    nearest?: number;
    __grazed?: boolean;
  }
}

/** A shot is close within this distance of where it would hit, and has missed once it is so much farther off again. */
const CLOSE = 0.75;
const PAST = 0.12;
/** How far a meteor's blast reaches, and how much farther it is a close call. */
const BLAST = 2.45;
const BLAST_EDGE = 1;
const POINTS = 8;
/** The ship's ability is ready so much sooner, in ms. */
const ABILITY_GAIN = 450;
const PALE = 0xbff6ff;

let grazes = 0;

/** Since the page was opened. */
export const grazeCount = () => grazes;

/** Where meteors have landed in the present step. */
const landings: Vector3Like[] = [];

on("meteorLands", ({ mesh }) => landings.push(mesh.position));

wrap("runSimulationStep", "close-calls", (next) => (now) => {
  if (isRunGoing() && stage.player) ramMeteors(now);
  landings.length = 0;
  const hull = run.playerHealth;
  next(now);
  if (!isRunGoing() || !stage.player) return;
  const hitRadius = getPlayerHitRadius();
  for (const shot of run.enemyProjectiles) if (!shot.__grazed) watch(shot, hitRadius);
  if (run.playerHealth < hull) return;
  const ship = stage.player.position;
  for (const { x, z } of landings) {
    const distance = Math.hypot(x - ship.x, z - ship.z);
    if (distance >= BLAST && distance < BLAST + BLAST_EDGE) reward(ship);
  }
});

/** A shot that would have hit at any moment of its way, as during a dash, pays nothing. */
function watch(shot: EnemyProjectileRecord, hitRadius: number): void {
  const { position } = shot.mesh;
  const distance = position.distanceTo(stage.player.position);
  const reach = shot.radius + hitRadius;
  const { nearest = Number.POSITIVE_INFINITY } = shot;
  const isClose = distance < reach + CLOSE;
  if (isClose && distance <= nearest + PAST) {
    shot.nearest = Math.min(nearest, distance);
    return;
  }
  if (nearest === Number.POSITIVE_INFINITY) return;
  if (nearest >= reach) {
    shot.__grazed = true;
    reward(position);
  } else if (!isClose) {
    shot.nearest = undefined;
  }
}

/** The place lies on the deck; it is seen as high as the ship. */
function reward({ x, z }: Vector3Like): void {
  grazes++;
  const points = ops.addRunScore(roundUp(POINTS * ops.sectorScoreMultiplier()));
  const ability = services.__virizaUniversalAbilityState;
  const now = clock.now();
  if (ability && ability.cooldownUntil > now) {
    ability.cooldownUntil = Math.max(now, ability.cooldownUntil - ABILITY_GAIN);
  }
  services.virizaLive?.count("grazes", 1);

  const place = { x, y: shipSeenAt().y, z };
  flash(place, PALE, 0.9, 180);
  sparks(place, PALE, 5, 3);
  playPitchDrop(1800, 2400, 0.05, 0.025, "square");
  const say = (sum: number) => (sum > points ? `GRAZE x${Math.round(sum / points)} +${sum}` : `GRAZE +${sum}`);
  ops.showPop("graze", say, points, "#bff6ff");
}
