/** A boss flies slowly round the deck, in reach of the guns, and keeps its distance from the pilot's ship. */
import { after, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { stage } from "../../core/state/stage";
import { clamp, shortTurn } from "../../core/values/rounding";

/** Distances from the deck's centre. */
export const ORBIT = 5.35;
const LEAST_ORBIT = 4.4;
const ARENA = 6.6;
export const HEIGHT = 2.55;
/** Radians per move. */
export const ORBIT_SPEED = 0.0011;
const MOST_ORBIT_SPEED = 0.00175;
/** Nearer than this it gives way to the ship, and a new one starts so far away from it. */
const ROOM = 2.9;
const START = 4.2;
/** Most that a hit moves it in one move. */
const MOST_KNOCK = 0.025;
/** Most radians that it turns in a step. */
const MOST_TURN = 0.0216;
/** A boss never waits longer than this for its next volley, in ms. */
const LONGEST_WAIT = 1500;
/** A boss that no sector's curve has weighed has so much at least. */
const LEAST_HEALTH = 90;

export const limitOrbitSpeed = (speed: number) => clamp(speed, -MOST_ORBIT_SPEED, MOST_ORBIT_SPEED);

/** One move along the orbit, which breathes a little. */
export function moveBoss(boss: EnemyRecord, now: number): void {
  steadyBoss(boss, now);
  const { phase, reactionVelocity: knock } = boss;
  const { position } = boss.mesh;
  boss.orbitAngle += limitOrbitSpeed(boss.orbitSpeed);
  const radius = clamp(boss.orbitRadius, LEAST_ORBIT, ARENA) + 0.35 * Math.sin((0.75 * now) / 1000 + phase);
  const share = 0.009 + 0.003 * phase;
  position.x += (Math.cos(boss.orbitAngle) * radius - position.x) * share + knock.x;
  position.z += (Math.sin(boss.orbitAngle) * radius - position.z) * share + knock.z;
}

/** One step of what holds at all times: height, distance to ship and deck, a slow turn toward the ship. */
export function steadyBoss(boss: EnemyRecord, now: number): void {
  const { mesh, orbitAngle, reactionVelocity: knock } = boss;
  const { position, rotation } = mesh;
  knock.setY(0).multiplyScalar(0.88).clampLength(0, MOST_KNOCK);

  position.y = HEIGHT + 0.14 * Math.sin(0.0012 * now + orbitAngle);
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  if (distance < ROOM) backOff(boss, (ROOM - distance) * 0.055);
  const fromCentre = Math.hypot(position.x, position.z);
  if (fromCentre > ARENA) {
    position.x *= ARENA / fromCentre;
    position.z *= ARENA / fromCentre;
  }

  const turn = Math.atan2(ship.x - position.x, ship.z - position.z) - rotation.y;
  rotation.y += clamp(shortTurn(turn), -MOST_TURN, MOST_TURN);
  rotation.z = 0.045 * Math.sin(0.0018 * now + orbitAngle);

  boss.nextShotAt = Math.min(boss.nextShotAt, now + LONGEST_WAIT);
  if (!boss.__weeklyMirror && !boss.__virizaCurveScaled) boss.maxHealth = Math.max(boss.maxHealth, LEAST_HEALTH);
}

/** Moves a boss so far away from the ship. */
function backOff({ mesh: { position } }: EnemyRecord, way: number): void {
  const ship = stage.player.position;
  const heading = Math.atan2(position.z - ship.z, position.x - ship.x);
  position.x += Math.cos(heading) * way;
  position.z += Math.sin(heading) * way;
}

/** Whether the boss is so near to the ship that it gives way. */
export function isTooNear({ mesh: { position } }: EnemyRecord): boolean {
  const ship = stage.player.position;
  return Math.hypot(position.x - ship.x, position.z - ship.z) < ROOM;
}

/** Puts a new boss well away from the ship; where the rim leaves no room for that, on the ship's other side. */
export function startAway({ mesh: { position } }: EnemyRecord): void {
  const ship = stage.player.position;
  const heading = Math.atan2(position.z - ship.z, position.x - ship.x);
  const put = (angle: number) => {
    position.x = ship.x + Math.cos(angle) * START;
    position.z = ship.z + Math.sin(angle) * START;
  };
  put(heading);
  if (Math.hypot(position.x, position.z) > ARENA) put(Math.atan2(-ship.z, -ship.x));
}

wrap("updateEnemyMovement", "boss-flight", (next) => (enemy, now) => {
  if (enemy.isBoss) moveBoss(enemy, now);
  else next(enemy, now);
});

after("updateBossVisualAnimation", "boss-flight", (_, enemy, now) => {
  if (enemy.isBoss) steadyBoss(enemy, now);
});
