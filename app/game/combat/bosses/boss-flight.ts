/** Boss movement: a slow orbit around the deck, within range of the guns and at a distance from the player's ship. */
import { after, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { stage } from "../../core/state/stage";
import { clamp, wrapAngle } from "../../core/values/math";

/** Distances from the deck's centre. */
export const ORBIT_RADIUS = 5.35;
const MIN_ORBIT_RADIUS = 4.4;
const ARENA_RADIUS = 6.6;
export const BOSS_HEIGHT = 2.55;
/** Radians per step. */
export const ORBIT_SPEED = 0.0011;
const MAX_ORBIT_SPEED = 0.00175;
/** A boss backs off when the player's ship is closer than this. */
const MIN_DISTANCE = 2.9;
/** A new boss starts at least this far from the ship. */
const START_DISTANCE = 4.2;
/** The most that hits can push a boss per step. */
const MAX_KNOCKBACK = 0.025;
/** Radians per step. */
const MAX_TURN = 0.0216;
/** A boss never waits longer than this for its next volley. */
const MAX_SHOT_DELAY_MS = 1500;

export const limitOrbitSpeed = (speed: number) => clamp(speed, -MAX_ORBIT_SPEED, MAX_ORBIT_SPEED);

/** Moves a boss along its orbit by one step. The orbit's radius varies a little. */
export function moveBoss(boss: EnemyRecord, now: number): void {
  keepBossInPlace(boss, now);
  const { phase, reactionVelocity: knockback } = boss;
  const { position } = boss.mesh;
  boss.orbitAngle += limitOrbitSpeed(boss.orbitSpeed);
  const radius = clamp(boss.orbitRadius, MIN_ORBIT_RADIUS, ARENA_RADIUS) + 0.35 * Math.sin((0.75 * now) / 1000 + phase);
  const share = 0.009 + 0.003 * phase;
  position.x += (Math.cos(boss.orbitAngle) * radius - position.x) * share + knockback.x;
  position.z += (Math.sin(boss.orbitAngle) * radius - position.z) * share + knockback.z;
}

/** Enforces a boss's height, its distance to the player's ship and the arena's edge, and turns it toward the ship. */
export function keepBossInPlace(boss: EnemyRecord, now: number): void {
  const { mesh, orbitAngle, reactionVelocity: knockback } = boss;
  const { position, rotation } = mesh;
  knockback.setY(0).multiplyScalar(0.88).clampLength(0, MAX_KNOCKBACK);

  position.y = BOSS_HEIGHT + 0.14 * Math.sin(0.0012 * now + orbitAngle);
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  if (distance < MIN_DISTANCE) backOff(boss, (MIN_DISTANCE - distance) * 0.055);
  const fromCentre = Math.hypot(position.x, position.z);
  if (fromCentre > ARENA_RADIUS) {
    position.x *= ARENA_RADIUS / fromCentre;
    position.z *= ARENA_RADIUS / fromCentre;
  }

  const turn = Math.atan2(ship.x - position.x, ship.z - position.z) - rotation.y;
  rotation.y += clamp(wrapAngle(turn), -MAX_TURN, MAX_TURN);
  rotation.z = 0.045 * Math.sin(0.0018 * now + orbitAngle);

  boss.nextShotAt = Math.min(boss.nextShotAt, Math.max(now, boss.arrivesAt) + MAX_SHOT_DELAY_MS);
}

/** Moves a boss away from the ship by this distance. */
function backOff({ mesh: { position } }: EnemyRecord, distance: number): void {
  const ship = stage.player.position;
  const heading = Math.atan2(position.z - ship.z, position.x - ship.x);
  position.x += Math.cos(heading) * distance;
  position.z += Math.sin(heading) * distance;
}

/** Whether a boss is closer to the player's ship than it wants to be. */
export function isTooClose({ mesh: { position } }: EnemyRecord): boolean {
  const ship = stage.player.position;
  return Math.hypot(position.x - ship.x, position.z - ship.z) < MIN_DISTANCE;
}

/** Moves a new boss away from the player's ship, or to the ship's other side if it would leave the arena. */
export function moveAwayFromShip({ mesh: { position } }: EnemyRecord): void {
  const ship = stage.player.position;
  const moveTo = (heading: number) => {
    position.x = ship.x + Math.cos(heading) * START_DISTANCE;
    position.z = ship.z + Math.sin(heading) * START_DISTANCE;
  };
  moveTo(Math.atan2(position.z - ship.z, position.x - ship.x));
  if (Math.hypot(position.x, position.z) > ARENA_RADIUS) moveTo(Math.atan2(-ship.z, -ship.x));
}

wrap("updateEnemyMovement", "boss-flight", (next) => (enemy, now) => {
  if (enemy.isBoss) moveBoss(enemy, now);
  else next(enemy, now);
});

after("updateBossVisualAnimation", "boss-flight", (_, enemy, now) => {
  if (enemy.isBoss) keepBossInPlace(enemy, now);
});
