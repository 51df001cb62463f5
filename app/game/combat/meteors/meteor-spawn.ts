/** Spawns meteors. The sector's difficulty curve sets their health and speed afterwards. */

import { after, define, ops } from "../../core/operations";
import { randomPointOnDisc } from "../../core/scene/space";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getFairSectorDifficulty } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import type { SectorModifier, SectorRow } from "../../core/tables";
import { randomBetween } from "../../core/values/random";
import { playObstacleFall } from "../../engine/audio/interface-sounds";
import { createVirizaHealthBar } from "../threats/health-bar";
import type { KindId } from "./meteor-kinds/kinds.data";
import { createObstacleMesh } from "./meteor-look";

declare module "../../core/operations" {
  interface Operations {
    /** Spawns a meteor and returns it. Returns undefined if none may spawn now. */
    spawnObstacle(now: number, options?: MeteorOptions): VirizaRecord | undefined;
    /** The time between two meteors in ms. */
    getVirizaSpawnInterval(level: SectorRow, modifier: SectorModifier): number;
  }
}

/** Fixes properties of a new meteor that are otherwise random. */
interface MeteorOptions {
  /** Its kind. `false` prevents it from becoming special. */
  kind?: KindId | false;
  /** It copies a meteor of a teammate. The caller sets its properties. */
  isCopy?: boolean;
}

/** What a special class or kind changes about a meteor. */
export interface SpecialVirizaProfile {
  id: string;
  name: string;
  color: number;
  /** The value of a kill. Above 1 it pays bonus coins. */
  reward: number;
  /** Health multiplier. */
  hp?: number;
  /** Speed multiplier. */
  speed?: number;
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** The id of its class or kind. Ordinary meteors have none. */
    specialVirizaType?: string;
    specialVirizaProfile?: SpecialVirizaProfile;
    /** It is a copy of a teammate's meteor and has to fall at the same speed. */
    isCopy?: boolean;
  }
}

/** Meteors spawn anywhere in a disc of this radius, high above the deck. */
const SPAWN_RADIUS = 13.6;
const SPAWN_HEIGHT = [12.2, 13.8] as const;
/** The scale of the meteor's mesh. */
const SCALE = 1.62;
/** The maximum sideways speed in units per step. */
const MAX_DRIFT = 0.018 * 0.3024;
const BASE_RADIUS = 0.54;
/** The hit radius is larger than the rock, so that meteors are easier to hit. */
const HIT_RADIUS_FACTOR = 1.42;
const MIN_HIT_RADIUS = 0.82;

define("spawnObstacle", (now, { isCopy = false } = {}) => {
  const mesh = createObstacleMesh();
  const { x, z } = randomPointOnDisc(SPAWN_RADIUS);
  mesh.position.set(x, randomBetween(...SPAWN_HEIGHT), z);
  mesh.scale.setScalar(SCALE);
  mesh.userData.type = "viriza";
  const healthBar = createVirizaHealthBar(false);
  healthBar.position.y = 0.58 * SCALE;
  healthBar.visible = false;
  mesh.add(healthBar);
  stage.scene.add(mesh);

  const shear = run.currentDangerEvent?.id === "gravityShear" ? 1.8 : 1;
  const meteor: VirizaRecord = {
    mesh,
    type: "viriza",
    radius: BASE_RADIUS,
    // The difficulty curve sets both later, when the meteor's kind is known.
    health: 1,
    maxHealth: 1,
    speed: 0.026,
    healthBar,
    healthBarVisibleUntil: 0,
    drift: randomBetween(-MAX_DRIFT, MAX_DRIFT) * shear,
    bornAt: now,
    isBoss: false,
    isCopy,
  };
  run.obstacles.push(meteor);
  playObstacleFall();
  return meteor;
});

// This layer is outside of "special-meteors", so the class has already changed the radius.
after("spawnObstacle", "meteor-spawn", (meteor) => {
  if (meteor) meteor.radius = Math.max(MIN_HIT_RADIUS, meteor.radius * HIT_RADIUS_FACTOR);
});

/** By sector: the multiplier for the spawn interval, and its minimum before the final factor of 0.7. */
function sectorPace(sector: number, lateIndex: number): { delay: number; minimum: number } {
  if (sector <= 3) return { delay: 1, minimum: 380 };
  if (sector <= 6) return { delay: 1.42, minimum: 500 };
  return { delay: 1.95 + Math.min(0.45, 0.035 * lateIndex), minimum: 560 };
}

define("getVirizaSpawnInterval", (level, modifier) => {
  const { levelIndex } = ops.getMeteorSector();
  const { sector, lateIndex } = getFairSectorDifficulty(levelIndex);
  const { delay, minimum } = sectorPace(sector, lateIndex);
  const shear = run.currentDangerEvent?.id === "gravityShear" ? 1.18 : 1;
  const interval = (level.spawnEvery * delay * shear) / (modifier.virizaRate || 1);
  return Math.max(0.7 * minimum, interval * 0.62 * Math.max(0.6, 1 - 0.012 * levelIndex));
});
