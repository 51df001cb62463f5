/** The shots of the deck turrets. Each is homing and can only hit its own target. */
import { Vector3 } from "three";
import { stepFraction } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { flash } from "../../engine/effects/flashes";
import { drawBeam, drawBillboard } from "../../engine/effects/light-shapes";
import { hurtViriza } from "../threats/hurt-meteor";
import { defenseState, type TurretShot } from "./defense-state";
import { CYAN } from "./war-effects";

/** World units per step. */
const SPEED = 0.55;
/** In steps. */
const LIFETIME = 70;
/** How far a shot's velocity turns towards its target per step, as a share. */
const HOMING = 0.25;
const HIT_RADIUS = 0.25;
const LENGTH = 0.5;
const SPARKS = 0x7df9ff;
const PALE = 0xbff6ff;

const { shots } = defenseState;

export function fireShot(muzzle: Vector3, target: VirizaRecord, damage: number): void {
  const velocity = target.mesh.position.clone().sub(muzzle).setLength(SPEED);
  shots.push({ position: muzzle.clone(), velocity, target, life: LIFETIME, damage });
  flash(muzzle, CYAN, 1, 90);
}

const toTarget = new Vector3();

export function stepShots(): void {
  let kept = 0;
  for (const shot of shots) if (moveShot(shot)) shots[kept++] = shot;
  shots.length = kept;
}

/** Moves a shot by one step. Returns false if it has hit or expired. */
function moveShot(shot: TurretShot): boolean {
  const { position, velocity, target } = shot;
  shot.life--;
  if (target.health > 0 && run.obstacles.includes(target)) {
    toTarget.subVectors(target.mesh.position, position);
    if (toTarget.length() < (target.radius || 0.55) + HIT_RADIUS) {
      hurtViriza(target, ops.applyCombatDamage(target, shot.damage, CYAN).damage, SPARKS, 5, 1200);
      return false;
    }
    velocity.lerp(toTarget.setLength(SPEED), HOMING).setLength(SPEED);
  }
  position.add(velocity);
  return shot.life > 0;
}

const head = new Vector3();
const tail = new Vector3();

export function drawShots(): void {
  for (const { position, velocity } of shots) {
    head.copy(position).addScaledVector(velocity, stepFraction() - 1);
    tail.copy(head).addScaledVector(velocity, -LENGTH / SPEED);
    drawBeam("streak", head, tail, 0.13, PALE, 1, 0);
    drawBillboard("glow", head, 0.5, CYAN, 0.9);
  }
}
