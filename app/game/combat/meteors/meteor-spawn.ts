/** Meteors enter the sky: how often, where, and how large. Their health and speed follow the sector's curves. */
import { after, define, ops } from "../../core/operations";
import { spotInCircle } from "../../core/scene/space";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { SectorModifier, SectorRow } from "../../core/tables";
import { randomBetween } from "../../core/values/random";
import { playObstacleFall } from "../../engine/audio/interface-sounds";
import { createVirizaHealthBar } from "../threats/health-bar";
import type { KindId } from "./meteor-kinds/kinds.data";
import { createObstacleMesh } from "./meteor-look";

declare module "../../core/operations" {
  interface Operations {
    /** Adds one meteor at the end of `run.obstacles` and returns it; undefined when none may come. */
    spawnObstacle(now: number, wish?: MeteorWish): VirizaRecord | undefined;
    /** Milliseconds between two meteors. */
    getVirizaSpawnInterval(level: SectorRow, modifier: SectorModifier): number;
  }
}

/** What a new meteor is to be. What is left open falls to chance. */
export interface MeteorWish {
  /** The kind that it is of; false keeps it from becoming special by chance. */
  kind?: KindId | false;
  /** A squad mate's sky has it already: whoever asks makes it the same. */
  isCopy?: boolean;
}

/** What a special class or kind of meteor changes. */
export interface SpecialVirizaProfile {
  id: string;
  name: string;
  color: number;
  /** Worth of a kill; above 1 it pays a bonus. */
  reward: number;
  /** Factors on health and fall speed. */
  hp?: number;
  speed?: number;
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Id of its class or kind; an ordinary meteor has none. */
    specialVirizaType?: string;
    specialVirizaProfile?: SpecialVirizaProfile;
    /** It falls in a squad mate's sky as well, and as fast as there. */
    isCopy?: boolean;
  }
}

/** Meteors enter spread evenly over this disc, in a band high above the deck. */
const SKY_RADIUS = 13.6;
const SKY_HEIGHT = [12.2, 13.8] as const;
/** The look is drawn this much larger than it is built. */
const SCALE = 1.62;
/** Most sideways movement, units per step. */
const DRIFT = 0.018 * 0.3024;
const BASE_RADIUS = 0.54;
/** The hit radius is generous: this factor on the rock's own, and never less than the second number. */
const REACH = 1.42;
const LEAST_RADIUS = 0.82;

define("spawnObstacle", (now, { isCopy = false } = {}) => {
  const mesh = createObstacleMesh();
  const { x, z } = spotInCircle(SKY_RADIUS);
  mesh.position.set(x, randomBetween(...SKY_HEIGHT), z);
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
    // The balance curves set both anew once the meteor's kind is known.
    health: 1,
    maxHealth: 1,
    speed: 0.026,
    healthBar,
    healthBarVisibleUntil: 0,
    drift: randomBetween(-DRIFT, DRIFT) * shear,
    bornAt: now,
    isBoss: false,
    isCopy,
  };
  run.obstacles.push(meteor);
  playObstacleFall();
  return meteor;
});

// A special class has had its say on the size by now.
after("spawnObstacle", "meteor-spawn", (meteor) => {
  if (meteor) meteor.radius = Math.max(LEAST_RADIUS, meteor.radius * REACH);
});

/** By sector: a factor on the row's own interval, and the least interval before the last factor. */
function sectorPace(sector: number, lateIndex: number): { delay: number; least: number } {
  if (sector <= 3) return { delay: 1, least: 380 };
  if (sector <= 6) return { delay: 1.42, least: 500 };
  return { delay: 1.95 + Math.min(0.45, 0.035 * lateIndex), least: 560 };
}

define("getVirizaSpawnInterval", (level, modifier) => {
  const { sector, lateIndex } = ops.getFairSectorDifficulty();
  const { delay, least } = sectorPace(sector, lateIndex);
  const shear = run.currentDangerEvent?.id === "gravityShear" ? 1.18 : 1;
  const interval = (level.spawnEvery * delay * shear) / (modifier.virizaRate || 1);
  return Math.max(0.7 * least, interval * 0.62 * Math.max(0.6, 1 - 0.012 * run.levelIndex));
});
