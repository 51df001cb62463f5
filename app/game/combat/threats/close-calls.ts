/** Near misses ("grazes") pay points: enemy shots that just miss the ship, and meteors that land right beside it. */

import type { Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { EnemyProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { sectorScoreMultiplier } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import { roundUp } from "../../core/values/math";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { flash, sparks } from "../../engine/effects/flashes";
import { ramMeteors } from "./dash-ram";

declare module "../../core/state/records" {
  interface EnemyProjectileRecord {
    /** Its smallest distance from the ship since it came close. */
    nearest?: number;
    /** Set once it has paid. */
    __grazed?: boolean;
  }
}

/** A shot is close within this distance of hitting the ship. */
const CLOSE = 0.75;
/** The ship has dodged a close shot once the shot is this much farther away again. */
const PAST = 0.12;
/** The radius of a meteor's blast, and the width of the ring around it in which a landing counts as a graze. */
const BLAST = 2.45;
const BLAST_EDGE = 1;
const POINTS = 8;
/** Each graze shortens the cooldown of the ship's ability. */
const COOLDOWN_CUT_MS = 450;
const PALE = 0xbff6ff;

let grazes = 0;

/** The number of grazes since the page was opened. */
export const grazeCount = () => grazes;

/** Where meteors have landed in the current step. */
const landings: Vector3Like[] = [];

on("meteorLands", ({ mesh }) => landings.push(mesh.position));

wrap("runSimulationStep", "close-calls", (next) => (now) => {
  if (isCombatActive() && stage.player) ramMeteors(now);
  landings.length = 0;
  const hull = run.playerHealth;
  next(now);
  if (!isCombatActive() || !stage.player || run.isDown) return;
  const hitRadius = getPlayerHitRadius();
  for (const shot of run.enemyProjectiles) if (!shot.__grazed) trackShot(shot, hitRadius);
  // A landing that hurt the ship wasn't a near miss.
  if (run.playerHealth < hull) return;
  const ship = stage.player.position;
  for (const { x, z } of landings) {
    const distance = Math.hypot(x - ship.x, z - ship.z);
    if (distance >= BLAST && distance < BLAST + BLAST_EDGE) reward(ship);
  }
});

/** A shot that flew through the ship, as it can during a dash, pays nothing. */
function trackShot(shot: EnemyProjectileRecord, hitRadius: number): void {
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

/** Pays for a graze at a place on the deck. Its effects appear at the height at which the ship is drawn. */
function reward({ x, z }: Vector3Like): void {
  grazes++;
  const points = ops.addRunScore(roundUp(POINTS * sectorScoreMultiplier()));
  const ability = services.__virizaUniversalAbilityState;
  const now = clock.now();
  if (ability && ability.cooldownUntil > now) {
    ability.cooldownUntil = Math.max(now, ability.cooldownUntil - COOLDOWN_CUT_MS);
  }
  services.virizaLive?.count("grazes", 1);

  const place = { x, y: visibleShipPosition().y, z };
  flash(place, PALE, 0.9, 180);
  sparks(place, PALE, 5, 3);
  playPitchDrop(1800, 2400, 0.05, 0.025, "square");
  const label = (sum: number) => (sum > points ? `GRAZE x${Math.round(sum / points)} +${sum}` : `GRAZE +${sum}`);
  ops.showPop("graze", label, points, "#bff6ff");
}
