/** The perk Wingman Drone: up to two drones circle the ship and shoot at its target. */
import { BoxGeometry, ConeGeometry, Matrix4, MeshStandardMaterial, Vector3 } from "three";
import { scaleDamage } from "../../combat/weapons/shot-bonuses";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS, stepFraction } from "../../core/loop/frame-loop";
import { isCombatActive, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { COMBAT_PROJECTILE_SOFT_CAP } from "../../core/tables/constants";
import { emitParticles } from "../../engine/effects/emitters";
import { drawBillboard } from "../../engine/effects/light-shapes";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { mergeWithVertexColors } from "../../engine/effects/vertex-colors";
import { perkLevel } from "./perk-levels";

/** Wide enough not to cover the ship. */
const ORBIT_RADIUS = 2.2;
const SCALE = new Vector3(1.2, 1.2, 1.2);
const SHOT_INTERVAL_MS = 950;
/** Damage of their shots, compared with the ship's. */
const DAMAGE_FACTOR = 0.6;
const GOLD = 0xffc23a;

const shape = mergeWithVertexColors(
  [new ConeGeometry(0.16, 0.5, 6).rotateX(Math.PI / 2), 0x9fb4cc],
  [new BoxGeometry(0.62, 0.03, 0.16).translate(0, 0, -0.06), 0x3c4f68],
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.4, roughness: 0.35, emissive: 0x0c1a30 });
const bodies = new MeshBatch("perkWingman", shape, metal, 2);

interface Wingman {
  position: Vector3;
  /** Its position in the previous simulation step. */
  lastPosition: Vector3;
  /** Earliest time of its next shot, on the clock of `runNow()`. */
  nextShot: number;
}

let wingmen: Wingman[] = [];
/** Time for which wingmen have been flying, in ms. Their orbit depends on it. */
let time = 0;

export function removeWingmen(): void {
  wingmen = [];
}

const goal = new Vector3();

export function stepWingmen(): void {
  const now = runNow();
  while (wingmen.length < perkLevel("wingman")) {
    const position = visibleShipPosition().clone();
    wingmen.push({ position, lastPosition: position.clone(), nextShot: now + 600 + 350 * wingmen.length });
  }
  if (wingmen.length === 0) return;
  time += SIMULATION_STEP_MS;
  for (const [index, wingman] of wingmen.entries()) {
    const angle = 0.0014 * time + index * Math.PI;
    goal.copy(visibleShipPosition());
    goal.x += ORBIT_RADIUS * Math.cos(angle);
    goal.y += 0.12 * Math.sin(0.003 * time + index);
    goal.z += ORBIT_RADIUS * Math.sin(angle);
    wingman.lastPosition.copy(wingman.position);
    wingman.position.lerp(goal, 0.15);
    if (now < wingman.nextShot || run.projectiles.length >= COMBAT_PROJECTILE_SOFT_CAP) continue;
    const target = ops.findPrimaryTarget(clock.now())?.item;
    if (!target) continue;
    wingman.nextShot = now + SHOT_INTERVAL_MS;
    fire(wingman, target, 0.003 + 0.001 * index);
  }
}

/** Shots with the same time count as one volley. `offsetMs` separates this one from the others of the same step. */
function fire({ position }: Wingman, target: CombatTarget, offsetMs: number): void {
  const shot = ops.spawnProjectile(target, getWeapon(), getHero().ability, 0, clock.now() + offsetMs, position);
  scaleDamage(shot, DAMAGE_FACTOR);
  shot.mesh.scale.multiplyScalar(0.7);
  emitParticles(position, 3, GOLD, true);
}

const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(0, 0, -1);
const visiblePosition = new Vector3();
const point = new Vector3();
const matrix = new Matrix4();

on("draw", () => {
  const target = run.lockedCombatTarget;
  for (const { lastPosition, position } of wingmen) {
    visiblePosition.lerpVectors(lastPosition, position, isCombatActive() ? stepFraction() : 1);
    if (target) point.copy(target.mesh.position);
    else point.copy(visiblePosition).add(AHEAD);
    bodies.write(matrix.lookAt(point, visiblePosition, UP).scale(SCALE).setPosition(visiblePosition));
    // The engine's glow, behind the drone.
    point
      .sub(visiblePosition)
      .setLength(-0.28 * SCALE.x)
      .add(visiblePosition);
    drawBillboard("glow", point, 0.32, GOLD, 0.55);
  }
});
