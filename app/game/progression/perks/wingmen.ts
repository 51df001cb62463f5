/** Wingman drones: they circle the ship, and each fires at its target. */
import { BoxGeometry, ConeGeometry, Matrix4, MeshStandardMaterial, Vector3 } from "three";
import { strengthen } from "../../combat/weapons/shot-bonuses";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS, stepFraction } from "../../core/loop/frame-loop";
import { isRunGoing, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { COMBAT_PROJECTILE_SOFT_CAP } from "../../core/tables/constants";
import { BodyBatch } from "../../engine/effects/body-batch";
import { emitParticles } from "../../engine/effects/emitters";
import { face } from "../../engine/effects/lights";
import { paintedShape } from "../../engine/effects/painted-shape";
import { levelOf } from "./perk-levels";

/** Wide enough that the ship between them stands free. */
const ORBIT = 2.2;
/** They are drawn larger than they are built, as ships are. */
const SIZE = new Vector3(1.2, 1.2, 1.2);
const SHOT_GAP_MS = 950;
const SHOT_SHARE = 0.6;
const GOLD = 0xffc23a;

const shape = paintedShape(
  [new ConeGeometry(0.16, 0.5, 6).rotateX(Math.PI / 2), 0x9fb4cc],
  [new BoxGeometry(0.62, 0.03, 0.16).translate(0, 0, -0.06), 0x3c4f68],
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.4, roughness: 0.35, emissive: 0x0c1a30 });
const bodies = new BodyBatch("perkWingman", shape, metal, 2);

interface Wingman {
  at: Vector3;
  /** Where it was a step ago. */
  before: Vector3;
  /** Earliest time of its next shot, as `runNow()` tells it. */
  nextShot: number;
}

let wingmen: Wingman[] = [];
/** Milliseconds that wingmen have flown. */
let time = 0;

export function dismissWingmen(): void {
  wingmen = [];
}

const goal = new Vector3();

/** One step of all wingmen. */
export function flyWingmen(): void {
  const now = runNow();
  while (wingmen.length < levelOf("wingman")) {
    const at = shipSeenAt().clone();
    wingmen.push({ at, before: at.clone(), nextShot: now + 600 + 350 * wingmen.length });
  }
  if (wingmen.length === 0) return;
  time += SIMULATION_STEP_MS;
  for (const [index, wingman] of wingmen.entries()) {
    const angle = 0.0014 * time + index * Math.PI;
    goal.copy(shipSeenAt());
    goal.x += ORBIT * Math.cos(angle);
    goal.y += 0.12 * Math.sin(0.003 * time + index);
    goal.z += ORBIT * Math.sin(angle);
    wingman.before.copy(wingman.at);
    wingman.at.lerp(goal, 0.15);
    if (now < wingman.nextShot || run.projectiles.length >= COMBAT_PROJECTILE_SOFT_CAP) continue;
    const target = ops.findPrimaryTarget(clock.now())?.item;
    if (!target) continue;
    wingman.nextShot = now + SHOT_GAP_MS;
    fire(wingman, target, 0.003 + 0.001 * index);
  }
}

/** `later` tells its shot from the volleys of the same step. */
function fire({ at }: Wingman, target: CombatTarget, later: number): void {
  const shot = ops.spawnProjectile(target, getWeapon(), getHero().ability, 0, clock.now() + later, at);
  strengthen(shot, SHOT_SHARE);
  shot.mesh.scale.multiplyScalar(0.7);
  emitParticles(at, 3, GOLD, true);
}

const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(0, 0, -1);
const seen = new Vector3();
const look = new Vector3();
const place = new Matrix4();

// Further out than what ends the writing of lights for a picture.
on("draw", () => {
  const target = run.lockedCombatTarget;
  for (const { before: last, at } of wingmen) {
    seen.lerpVectors(last, at, isRunGoing() ? stepFraction() : 1);
    if (target) look.copy(target.mesh.position);
    else look.copy(seen).add(AHEAD);
    bodies.write(place.lookAt(look, seen, UP).scale(SIZE).setPosition(seen));
    look
      .sub(seen)
      .setLength(-0.28 * SIZE.x)
      .add(seen);
    face("glow", look, 0.32, GOLD, 0.55);
  }
});
