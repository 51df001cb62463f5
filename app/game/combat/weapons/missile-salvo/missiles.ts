/** The salvo's missiles: up and out of the ship, then each after its target, and what their bursts do. */
import { Vector3 } from "three";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { ops } from "../../../core/operations";
import { shipSeenAt } from "../../../core/scene/space";
import type { VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { randomBetween } from "../../../core/values/random";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { flash } from "../../../engine/effects/flashes";
import { RIBBON_POINTS } from "../../../engine/effects/ribbons";
import { isAlive, type Threat } from "../../threats/threats";
import { leaveSmoke } from "./missile-smoke";
import { mostUrgentTargets } from "./salvo-targets";

export interface Missile {
  position: Vector3;
  /** Per step. */
  velocity: Vector3;
  target: Threat;
  /** Where the target is, or was when it died. */
  goal: Vector3;
  /** Steps. */
  life: number;
  /** It leaves the ship after so many ms. */
  delay: number;
  damage: number;
  splash: number;
  /** Its last places, the newest first. */
  way: Vector3[];
}

const ORANGE = 0xff7a1a;
const LIFE = 260;
/** Between one missile and the next, in ms. */
const GAP = 70;
/** Steps of free flight before it steers. */
const FREE = 15;
const ACCELERATION = 0.012;
const TOP_SPEED = 0.42;
/** Share of the wanted direction that it takes over each step; it grows, so that none circles round its target for good. */
const STEERING = 0.14;
const STEERING_GROWTH = 0.004;
/** Added to a target's radius. */
const CONTACT = 0.3;
const DECK = 0.15;

export const missiles: Missile[] = [];

/** `turn` is the side to which it leaves, 0 to 1 round the ship; `place` its place in the salvo. */
export function launchMissile(
  target: Threat,
  turn: number,
  place: number,
  force: Pick<Missile, "damage" | "splash">,
): void {
  const angle = turn * 2 * Math.PI;
  const position = shipSeenAt().clone();
  missiles.push({
    position,
    velocity: new Vector3(0.08 * Math.cos(angle), 0.22 + randomBetween(0, 0.05), 0.08 * Math.sin(angle)),
    target,
    goal: target.mesh.position.clone(),
    life: LIFE,
    delay: place * GAP,
    way: Array.from({ length: RIBBON_POINTS + 1 }, () => position.clone()),
    ...force,
  });
}

export function clearMissiles(): void {
  missiles.length = 0;
}

export function stepMissiles(): void {
  for (let i = missiles.length - 1; i >= 0; i--) {
    // A burst may have ended the run, and all missiles with it.
    const missile = missiles[i];
    if (missile && !fly(missile)) missiles.splice(i, 1);
  }
}

const wanted = new Vector3();

/** One step; false when it is over. */
function fly(missile: Missile): boolean {
  const { position, velocity, way } = missile;
  if (missile.delay > 0) {
    missile.delay -= SIMULATION_STEP_MS;
    return true;
  }
  missile.life--;
  follow(missile);
  const distance = position.distanceTo(missile.goal);
  if (distance < missile.target.radius + CONTACT) {
    burst(missile);
    return false;
  }
  const speed = Math.min(TOP_SPEED, velocity.length() + ACCELERATION);
  const steered = LIFE - FREE - missile.life;
  if (steered > 0) {
    wanted.subVectors(missile.goal, position).setLength(speed);
    velocity.lerp(wanted, Math.min(1, STEERING + STEERING_GROWTH * steered)).setLength(speed);
  }
  const oldest = way.pop() as Vector3;
  way.unshift(oldest.copy(position));
  position.add(velocity);
  leaveSmoke(position);
  if (missile.life <= 0) return false;
  if (position.y >= DECK) return true;
  burst(missile);
  return false;
}

/** Keeps to its target, or takes the greatest threat that is left; without one it flies to where its own has died. */
function follow(missile: Missile): void {
  if (!isAlive(missile.target)) {
    const [next] = mostUrgentTargets(1);
    if (!next) return;
    missile.target = next;
  }
  missile.goal.copy(missile.target.mesh.position);
}

/** The target takes all of it, other meteors near the burst take half. */
function burst({ position, target, damage, splash }: Missile): void {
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
  ops.hurtViriza(meteor, damage, ORANGE, 0, 1200);
}
