/** Moves a raider along its course. Random manoeuvres and knockback are added, and its nose points at the player. */
import { Vector3 } from "three";
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { ENEMY_ROLE_MODELS } from "../../../core/tables";
import { randomBetween } from "../../../core/values/random";
import { flyAtCarrier } from "./carrier-hunter";
import { type Course, chartCourse, healthShare, isRetreating, RETREAT_HEALTH } from "./tactics";
import { getEnemyPackOffset } from "./traits";

declare module "../../../core/operations" {
  interface Operations {
    /** Moves an enemy by one step. */
    updateEnemyMovement(enemy: EnemyRecord, now: number): void;
  }
}

const HEIGHT = 1.85;
/** Raiders stay within this radius around the deck's centre. */
const ARENA_RADIUS = 8.35;
/** Some roles also move this share of the way to the player's ship in each step. */
const APPROACH = 0.035;

/**
 * Scratch objects shared by all raiders. Both are overwritten during each update, so nothing may
 * keep a reference to them.
 */
const course: Course = { radius: 0, turn: 0, lift: 0 };
const goal = new Vector3();

define("updateEnemyMovement", (enemy, now) => {
  const { move, followsShip } = ENEMY_ROLE_MODELS[enemy.role];
  if (move === "carrier") {
    flyAtCarrier(enemy);
    return;
  }
  // The goal keeps the raider's own height, so this pull is only horizontal. It comes on top of
  // the orbit movement below.
  if (followsShip) {
    const { x, z } = stage.player.position;
    enemy.mesh.position.lerp(goal.set(x, enemy.mesh.position.y, z), APPROACH);
  }
  const t = now / 1000;
  const isSuppressed = now < (enemy.statusSuppressedUntil ?? 0);
  const isReacting = now < enemy.hitReactUntil;
  const speed = isReacting ? 0.32 : 1;
  if (now >= enemy.nextManeuverAt) startManeuver(enemy, now, isSuppressed);
  enemy.orbitAngle += enemy.orbitSpeed * speed * (isSuppressed ? 0.52 : 1);

  chartCourse(course, enemy, t, run.enemies);
  // Each step in this state pushes the next shot to at least 260 ms ahead, so the raider holds its
  // fire until the state ends.
  if (isRetreating(enemy) && healthShare(enemy) < RETREAT_HEALTH) {
    enemy.nextShotAt = Math.max(enemy.nextShotAt, now + 260);
  }
  const heading = enemy.orbitAngle + course.turn + getEnemyPackOffset(enemy);
  // Only the orbit radius is capped. The manoeuvre added to the goal afterwards can reach up to
  // 0.55 further out.
  const radius = Math.min(ARENA_RADIUS, course.radius);
  goal
    .set(
      Math.cos(heading) * radius,
      HEIGHT + course.lift + 0.12 * Math.sin(1.8 * t + enemy.strafePhase),
      Math.sin(heading) * radius,
    )
    .add(enemy.maneuverVector);

  const { position } = enemy.mesh;
  // Moves a fixed share of the remaining way in each step: normally 0.075, during a hit reaction
  // 0.024, and 0.0168 if the raider is also suppressed.
  position.lerp(goal, 0.075 * speed * (isSuppressed ? 0.7 : 1));
  // Knockback is added after the easing, so it shifts the ship directly. It keeps 76% of its speed
  // per step: a push of 0.17 becomes 0.129, then 0.098, and adds up to about 0.7 units before it
  // falls below the cutoff.
  if (enemy.reactionVelocity.lengthSq() > 1e-5) {
    position.add(enemy.reactionVelocity);
    enemy.reactionVelocity.multiplyScalar(0.76);
  }
  faceShip(enemy, now, isReacting);
});

function startManeuver(enemy: EnemyRecord, now: number, isSuppressed: boolean): void {
  enemy.nextManeuverAt = now + randomBetween(900, 2100);
  const angle = randomBetween(0, Math.PI * 2);
  const strength = randomBetween(0.12, 0.55) * (isSuppressed ? 0.52 : 1);
  enemy.maneuverVector.set(Math.cos(angle) * strength, 0, Math.sin(angle) * strength);
}

/**
 * Passing x before z to atan2 gives a yaw of 0 along +z, the direction in which the models point.
 * The roll is a slow sway, with a faster shake during a hit reaction.
 */
function faceShip({ mesh, orbitAngle }: EnemyRecord, now: number, isReacting: boolean): void {
  const { x, z } = stage.player.position;
  mesh.rotation.y = Math.atan2(x - mesh.position.x, z - mesh.position.z);
  mesh.rotation.z = 0.08 * Math.sin(0.003 * now + orbitAngle) + (isReacting ? 0.08 * Math.sin(0.04 * now) : 0);
}
