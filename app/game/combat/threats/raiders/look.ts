/** The models of enemy ships: a dark hull, and lights that show a raider's role from far away. */
import { ConeGeometry, Group, Mesh, MeshBasicMaterial, SphereGeometry } from "three";
import { exposeToConsole } from "../../../core/console-names";
import { ops } from "../../../core/operations";
import { services } from "../../../core/services";
import {
  BOSS_SECTOR_PROFILES,
  type BossProfile,
  ENEMY_ROLE_MODELS,
  type EnemyRole,
  HD_BOSS_HULLS,
  type SectorRow,
} from "../../../core/tables";
import { addProjectileHalo } from "../../../engine/effects/shared-materials";
import { drawInBatch } from "../../../engine/effects/shot-batch";
import { addBossRig } from "./boss-rigs";
import { addRoleMarks } from "./role-marks";

/** Scales down the flash of a hit. Bosses are hit all the time and would flicker. */
const BOSS_HIT_GLOW = 0.14;

/**
 * Creates an enemy ship that points along +z. Its user data has the visible part as `look`, the hull in it as `hull`,
 * and the name of the hull's model as `hdHull`, which is empty for the fallback hull.
 */
export function createEnemyShipMesh(
  isBoss: boolean,
  level: SectorRow,
  role: EnemyRole = "fighter",
  bossProfile: BossProfile | null = null,
): Group {
  const ship = new Group();
  const look = new Group();
  ship.userData.look = look;
  ship.add(look);
  if (isBoss) {
    const profile = bossProfile ?? ops.getBossProfile();
    const row = Math.max(0, BOSS_SECTOR_PROFILES.indexOf(profile));
    addHull(ship, HD_BOSS_HULLS[row % HD_BOSS_HULLS.length], (2.3 * profile.scale) / 1.2, profile.accent);
    addBossRig(look, profile);
    ship.userData.hitGlow = BOSS_HIT_GLOW;
  } else {
    const { hull, accent: color = level.ring, shotColor = level.accent ?? level.ring } = ENEMY_ROLE_MODELS[role];
    addHull(ship, hull, 1.3, color);
    addRoleMarks(look, role, color, ship.userData.hdHull === "");
    addProjectileHalo(look, shotColor, 0.95, 0.22).position.y = 0.18;
  }
  drawInBatch(ship);
  return ship;
}

/** Adds the hull model, or a simple fallback if it isn't loaded. */
function addHull({ userData }: Group, name = "", size: number, color: number): void {
  const hull = services.virizaHdShips?.createHostile(name, size, color);
  userData.hdHull = hull ? name : "";
  userData.hull = hull ?? createDart(size, color);
  userData.look.add(userData.hull);
}

function createDart(size: number, color: number): Group {
  const plating = new MeshBasicMaterial({ color: 0x172236 });
  const light = new MeshBasicMaterial({ color });
  const body = new Mesh(new ConeGeometry(0.32, 1, 4).rotateX(Math.PI / 2), plating);
  const wings = new Mesh(new ConeGeometry(0.5, 0.45, 3).scale(1, 1, 0.08).rotateX(Math.PI / 2), light);
  const cockpit = new Mesh(new SphereGeometry(0.1, 12, 8).translate(0, 0.18, 0.1), light);
  const dart = new Group().add(body, wings, cockpit);
  dart.scale.setScalar(size);
  return dart;
}

exposeToConsole({ createEnemyShipMesh });
