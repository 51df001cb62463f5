/** The shots of the deck's turrets: each follows its own meteor, and hits nothing else. */
import { Vector3 } from "three";
import { stepFraction } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { flash } from "../../engine/effects/flashes";
import { draw, face } from "../../engine/effects/lights";
import { defenseState, type TurretShot } from "./defense-run";
import { CYAN } from "./war-looks";

/** World units per step. */
const SPEED = 0.55;
const LIFE = 70;
/** The share of the wanted direction that a shot takes over in one step. */
const HOMING = 0.25;
const REACH = 0.25;
const LENGTH = 0.5;
const SPARKS = 0x7df9ff;
const PALE = 0xbff6ff;

const { shots } = defenseState;

export function fireShot(muzzle: Vector3, target: VirizaRecord, damage: number): void {
  const velocity = target.mesh.position.clone().sub(muzzle).setLength(SPEED);
  shots.push({ place: muzzle.clone(), velocity, target, life: LIFE, damage });
  flash(muzzle, CYAN, 1, 90);
}

const way = new Vector3();

export function stepShots(): void {
  let kept = 0;
  for (const shot of shots) if (fly(shot)) shots[kept++] = shot;
  shots.length = kept;
}

/** One step of a shot; false when it has hit or come to its end. */
function fly(shot: TurretShot): boolean {
  const { place, velocity, target } = shot;
  shot.life--;
  if (target.health > 0 && run.obstacles.includes(target)) {
    way.subVectors(target.mesh.position, place);
    if (way.length() < (target.radius || 0.55) + REACH) {
      ops.hurtViriza(target, ops.applyCombatDamage(target, shot.damage, CYAN).damage, SPARKS, 5, 1200);
      return false;
    }
    velocity.lerp(way.setLength(SPEED), HOMING).setLength(SPEED);
  }
  place.add(velocity);
  return shot.life > 0;
}

const head = new Vector3();
const tail = new Vector3();

export function drawShots(): void {
  for (const { place, velocity } of shots) {
    head.copy(place).addScaledVector(velocity, stepFraction() - 1);
    tail.copy(head).addScaledVector(velocity, -LENGTH / SPEED);
    draw("streak", head, tail, 0.13, PALE, 1, 0);
    face("glow", head, 0.5, CYAN, 0.9);
  }
}
