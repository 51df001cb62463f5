/** Enemy ships arrive: a raider, or the sector's boss. */
import { ConeGeometry, Group, Mesh, MeshBasicMaterial, Vector3 } from "three";
import { define, ops } from "../core/operations";
import { random, randomBetween } from "../core/random";
import type { EnemyRole } from "../core/records";
import { run } from "../core/run";
import { services } from "../core/services";
import { stage } from "../core/stage";
import { ENEMY_ROLE_MODELS, HD_ENEMY_HULLS, LEVELS, type SectorRow } from "../core/tables";
import { baseEnemyHealth } from "./base-health";

declare module "../core/operations" {
  interface Operations {
    /** Adds a raider, or the sector boss, at the end of `run.enemies`. */
    spawnEnemyShip(now: number, isBoss?: boolean, forcedRole?: EnemyRole | ""): void;
  }
}

/**
 * Only raiders get this, because a boss's health is multiplied by its route instead. A role
 * without an entry adds 0: a shield raider starts 5 above the base, a fighter right at it.
 */
const EXTRA_HEALTH: Partial<Record<EnemyRole, number>> = { shield: 5, support: 3, charger: 2 };

define("spawnEnemyShip", (now, isBoss = false, forcedRole = "") => {
  const level = LEVELS[run.levelIndex] as SectorRow;
  // An empty `forcedRole` counts as none, because `||` passes over it. A boss is `command`
  // whatever role was asked for.
  const role: EnemyRole = isBoss ? "command" : forcedRole || ops.pickEnemyRole();
  const profile = isBoss ? ops.getBossProfile() : null;
  const color = profile?.accent ?? level.accent;
  const mesh = createHull(role, isBoss, profile?.accent ?? ENEMY_ROLE_MODELS[role].accent ?? level.ring);
  // The record below keeps this angle and radius, so `circle` carries on from here without a jump.
  // It rewrites only x and z, so the height set here stays.
  const angle = randomBetween(0, Math.PI * 2);
  const orbit = randomBetween(4.2, 7.4);
  mesh.position.set(Math.cos(angle) * orbit, isBoss ? 2.45 : 1.85, Math.sin(angle) * orbit);
  const healthBar = ops.createVirizaHealthBar(isBoss);
  healthBar.position.y = isBoss ? 1.1 : 0.58;
  mesh.add(healthBar);
  stage.scene.add(mesh);

  const base = baseEnemyHealth(isBoss);
  const health = isBoss ? base * (run.activeRoute?.bossHealth ?? 1) : base + (EXTRA_HEALTH[role] ?? 0);
  // Radians per step: at 0.014 a full circle takes about 449 steps, at a charger's 0.02 about 314.
  // The sign drawn below sets the direction.
  const orbitSpeed = isBoss ? 0.006 : role === "charger" ? 0.02 : 0.014;
  // `updateEnemies` counts the list before its loop, so a ship pushed during that loop first moves
  // in the next pass.
  run.enemies.push({
    mesh,
    radius: isBoss ? 1.05 : 0.62,
    health,
    maxHealth: health,
    healthBar,
    isBoss,
    role,
    bossProfile: profile,
    projectileStyle: profile?.projectile ?? "",
    phase: 1,
    lastRoleActionAt: now,
    orbitAngle: angle,
    orbitRadius: orbit,
    baseOrbitRadius: orbit,
    strafePhase: randomBetween(0, Math.PI * 2),
    nextManeuverAt: now + (isBoss ? randomBetween(1600, 2600) : randomBetween(1100, 2200)),
    maneuverVector: new Vector3(),
    reactionVelocity: new Vector3(),
    hitReactUntil: 0,
    hitReactColor: color,
    tacticalBehavior: isBoss ? "commandPressure" : "crossfire",
    tacticalSide: random() < 0.5 ? -1 : 1,
    orbitSpeed: random() < 0.5 ? -orbitSpeed : orbitSpeed,
    nextShotAt: now + (isBoss ? 280 : randomBetween(850, 1400)),
    color,
  });
});

/** The role's hull, the scout's while that is not there, or a plain dart. */
function createHull(role: EnemyRole, isBoss: boolean, accent: number): Group {
  const group = new Group();
  const size = isBoss ? 2.3 : 1.3;
  const hulls = services.virizaHdShips;
  const hull = hulls?.createHostile(HD_ENEMY_HULLS[role], size, accent) ?? hulls?.createHostile("scout", size, accent);
  if (hull) {
    group.add(hull);
    return group;
  }
  // A cone points along +y, so it is tipped to +z, the side that `circle` turns to the player. The
  // tilt sits on the dart because `circle` overwrites the group's own `rotation.y`.
  const dart = new Mesh(new ConeGeometry(0.42, 1.15, 4), new MeshBasicMaterial({ color: accent }));
  dart.rotation.x = Math.PI / 2;
  dart.scale.setScalar(isBoss ? 2 : 1);
  return group.add(dart);
}
