/** Moves the pilot's ship by the input from keys or stick. */
import { Vector3 } from "three";
import { inOrder } from "../../core/contained";
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { SHIP_BASE_SPEED } from "../../core/tables/constants";
import { random, randomBetween } from "../../core/values/random";
import { updateAccelerationAudio } from "../../engine/audio/thruster-burst";
import { emitParticles } from "../../engine/effects/emitters";
import { animateShipFlight } from "../threats/flight-attitude";
import { type Handling, handling } from "./hull-handling";
import { clampToCarrierMovementZone } from "./movement-zone";
import { stickMovement } from "./stick-movement";

const TRAIL_CHANCE = 0.28;
/** A ship smokes below this share of its hull points. */
const SMOKING_HULL = 0.34;
const SMOKE_CHANCE = 0.035;
/** Smoke colours with and without armour. */
const ARMOURED_SMOKE = 0x7df9ff;
const BARE_SMOKE = 0xff7a1a;

declare module "../../core/operations" {
  interface Operations {
    /** One step of the ship's movement. */
    updatePlayer(): void;
  }
}

const desired = new Vector3();
define("updatePlayer", () => {
  const ship = stage.player;
  const velocity = run.playerVelocity;
  if (!ship || !velocity) return;
  const hero = getHero();
  const boost = ops.getShipAbilityModifiers(clock.now()).speedMultiplier ?? 1;
  const maxSpeed = SHIP_BASE_SPEED * hero.speed * (hero.ability.speed ?? 1) * boost;

  setPlayerMovementVelocity(desired.set(0, 0, 0), keyAxis("a", "d"), keyAxis("w", "s"), maxSpeed);
  steer(velocity, desired, handling(hero.id));
  ship.position.add(velocity);
  clampToCarrierMovementZone(ship.position, velocity);

  showMotion(clock.now());
});

/** What is seen and heard of the ship's movement. */
const showMotion = inOrder({
  animateShipFlight: () => animateShipFlight(stage.player, run.playerVelocity),
  updateAccelerationAudio: (now) => updateAccelerationAudio(now, getHero(), desired.length()),
  emitEngineTrail,
  emitDamageSmoke,
});

/** Changes a velocity toward the desired one, as far as the hull can in one step. */
export function steer(velocity: Vector3, desired: Vector3, { accel, drag, speedNorm }: Handling): void {
  velocity
    .multiplyScalar(1 - accel)
    .addScaledVector(desired, speedNorm * accel)
    .multiplyScalar(drag);
}

/** −1, 0 or 1 from two opposite keys. */
export function keyAxis(low: string, high: string): number {
  return Number(Boolean(run.keys[high])) - Number(Boolean(run.keys[low]));
}

/** Writes the desired velocity: proportional to the stick's deflection, or at full speed with keys. */
export function setPlayerMovementVelocity(
  velocity: Vector3,
  keyboardX: number,
  keyboardZ: number,
  maxSpeed: number,
): void {
  if (stickMovement.active) velocity.set(stickMovement.x, 0, stickMovement.y).multiplyScalar(maxSpeed);
  else if (keyboardX || keyboardZ) velocity.set(keyboardX, 0, keyboardZ).setLength(maxSpeed);
}

function emitEngineTrail(): void {
  if (random() < TRAIL_CHANCE) emitParticles(visibleShipPosition(), 1, ops.getCosmetic().color, true);
}

function emitDamageSmoke(): void {
  if (run.playerHealth >= SMOKING_HULL * ops.getMaxHealth() || random() >= SMOKE_CHANCE) return;
  const puff = visibleShipPosition();
  puff.x += randomBetween(-0.28, 0.28);
  puff.z += randomBetween(-0.28, 0.28);
  emitParticles(puff, 2, run.playerArmor > 0 ? ARMOURED_SMOKE : BARE_SMOKE, true);
}
