/** The salvo's missiles: they launch upward, then home in on their targets and explode. */
import { Vector3 } from "three";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { ops } from "../../../core/operations";
import { visibleShipPosition } from "../../../core/scene/space";
import type { VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { randomBetween } from "../../../core/values/random";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { flash } from "../../../engine/effects/flashes";
import { RIBBON_POINTS } from "../../../engine/effects/ribbons";
import { hurtViriza } from "../../threats/hurt-meteor";
import { isAlive, type Threat } from "../../threats/threats";
import { leaveSmoke } from "./missile-smoke";
import { mostUrgentTargets } from "./salvo-targets";

export interface Missile {
  position: Vector3;
  /** Per step. */
  velocity: Vector3;
  target: Threat;
  /** The target's position, or where it was destroyed. */
  goal: Vector3;
  /** Steps. */
  life: number;
  /** Time until it launches, in ms. */
  delay: number;
  damage: number;
  /** Radius of its explosion. */
  splash: number;
  /** Its last positions, newest first. */
  trail: Vector3[];
}

const ORANGE = 0xff7a1a;
const LIFE = 260;
const LAUNCH_INTERVAL_MS = 70;
/** Missiles fly straight for this many steps before they start homing. */
const STRAIGHT_STEPS = 15;
const ACCELERATION = 0.012;
const TOP_SPEED = 0.42;
/**
 * Share of the turn toward its target that it makes per step. It grows, so that no missile circles its target forever.
 */
const STEERING = 0.14;
const STEERING_GROWTH = 0.004;
/** A missile explodes at this distance from a target's surface. */
const CONTACT_DISTANCE = 0.3;
const DECK_HEIGHT = 0.15;

export const missiles: Missile[] = [];

/** `turn` is the side of the ship where it launches, 0 to 1 around the ship; `index` is its number in the salvo. */
export function launchMissile(
  target: Threat,
  turn: number,
  index: number,
  warhead: Pick<Missile, "damage" | "splash">,
): void {
  const angle = turn * 2 * Math.PI;
  const position = visibleShipPosition().clone();
  missiles.push({
    position,
    velocity: new Vector3(0.08 * Math.cos(angle), 0.22 + randomBetween(0, 0.05), 0.08 * Math.sin(angle)),
    target,
    goal: target.mesh.position.clone(),
    life: LIFE,
    delay: index * LAUNCH_INTERVAL_MS,
    trail: Array.from({ length: RIBBON_POINTS + 1 }, () => position.clone()),
    ...warhead,
  });
}

export function clearMissiles(): void {
  missiles.length = 0;
}

export function stepMissiles(): void {
  for (let i = missiles.length - 1; i >= 0; i--) {
    // An explosion may have ended the run, which removes all missiles.
    const missile = missiles[i];
    if (missile && !stepMissile(missile)) missiles.splice(i, 1);
  }
}

const desired = new Vector3();

/** One step of a missile; false if that was its last. */
function stepMissile(missile: Missile): boolean {
  const { position, velocity, trail } = missile;
  if (missile.delay > 0) {
    missile.delay -= SIMULATION_STEP_MS;
    return true;
  }
  missile.life--;
  trackTarget(missile);
  const distance = position.distanceTo(missile.goal);
  if (distance < missile.target.radius + CONTACT_DISTANCE) {
    explode(missile);
    return false;
  }
  const speed = Math.min(TOP_SPEED, velocity.length() + ACCELERATION);
  const homingSteps = LIFE - STRAIGHT_STEPS - missile.life;
  if (homingSteps > 0) {
    desired.subVectors(missile.goal, position).setLength(speed);
    velocity.lerp(desired, Math.min(1, STEERING + STEERING_GROWTH * homingSteps)).setLength(speed);
  }
  const oldest = trail.pop() as Vector3;
  trail.unshift(oldest.copy(position));
  position.add(velocity);
  leaveSmoke(position);
  if (missile.life <= 0) return false;
  if (position.y >= DECK_HEIGHT) return true;
  explode(missile);
  return false;
}

/**
 * If the target is gone, picks the most urgent one that is left. If there is none, the missile flies on to the old
 * position.
 */
function trackTarget(missile: Missile): void {
  if (!isAlive(missile.target)) {
    const [next] = mostUrgentTargets(1);
    if (!next) return;
    missile.target = next;
  }
  missile.goal.copy(missile.target.mesh.position);
}

/** The target takes the full damage, other meteors within the radius half of it. */
function explode({ position, target, damage, splash }: Missile): void {
  emitGlowFlash(position, 0xffa040, 1.1, 18);
  emitEnergyRing(position, ORANGE, 0.45 * splash, 0.07);
  emitParticles(position, 16, 0xffb050, true);
  flash(position, 0xffa040, 2.2, 240);
  playNoiseBurst(0.3, 0.07, 620);
  if (isAlive(target)) {
    if (target.type === "viriza") hurtMeteor(target, damage);
    else ops.damageEnemy(target, damage, ORANGE);
  }
  for (const meteor of [...run.obstacles]) {
    const isNear = meteor !== target && meteor.mesh.position.distanceTo(position) < splash;
    if (isNear && isAlive(meteor)) hurtMeteor(meteor, damage / 2);
  }
}

function hurtMeteor(meteor: VirizaRecord, amount: number): void {
  const { damage, critical } = ops.applyCombatDamage(meteor, amount, ORANGE, true);
  ops.spawnFloatingDamageText(meteor.mesh.position, damage, critical, ORANGE);
  hurtViriza(meteor, damage, ORANGE, 0, 1200);
}
