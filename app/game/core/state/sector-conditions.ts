/** How hard the current sector is, its modifier, and what it does to the score. */
import { exposeToConsole } from "../console-names";
import { define } from "../operations";
import {
  type CampaignRoute,
  getSoftLateDifficultyIndex,
  LEVELS,
  SECTOR_MODIFIERS,
  type SectorModifier,
} from "../tables";
import { type RunState, run } from "./run";

declare module "../operations" {
  interface Operations {
    /** The sector and wave whose meteors fall: the pilot's own, or in a squad that of its least advanced pilot. */
    getMeteorSector(): Readonly<Pick<RunState, "levelIndex" | "waveIndex">>;
  }
}

define("getMeteorSector", () => run);

/** How far into the campaign a sector is. Spawn times, speed and health depend on it. */
interface SectorDifficulty {
  /** Counted from 1. */
  sector: number;
  /** Sectors past the sixth; 0 up to there. */
  postSectorSix: number;
  /** The same, for the console. */
  rawLateIndex: number;
  /** 0 to 5, then stays at 5. */
  earlyIndex: number;
  /** 0 up to sector 6, then grows more and more slowly. */
  lateIndex: number;
}

export function getFairSectorDifficulty(levelIndex = run.levelIndex): SectorDifficulty {
  const sector = levelIndex + 1;
  const postSectorSix = Math.max(0, sector - 6);
  return {
    sector,
    postSectorSix,
    rawLateIndex: postSectorSix,
    earlyIndex: Math.min(levelIndex, 5),
    lateIndex: getSoftLateDifficultyIndex(postSectorSix),
  };
}

/** The sector's modifier combined with the active route. */
export function getSectorModifier(): Readonly<SectorModifier> {
  const modifier = getPlainModifier(run.levelIndex);
  return run.activeRoute ? combineWithRoute(modifier, run.activeRoute) : modifier;
}

/** The modifier of any sector, without a route. */
export function getPlainModifier(levelIndex: number): Readonly<SectorModifier> {
  const id = LEVELS[levelIndex]?.modifier;
  return SECTOR_MODIFIERS.find((row) => row.id === id) ?? (SECTOR_MODIFIERS[0] as SectorModifier);
}

function combineWithRoute(base: SectorModifier, route: CampaignRoute): SectorModifier {
  return {
    ...base,
    name: `${route.name} / ${base.name}`,
    description: `${route.description} ${base.description}`,
    enemyRate: base.enemyRate * route.enemyRate,
    virizaRate: base.virizaRate * route.virizaRate,
    coinRate: base.coinRate * route.coinRate,
    pickupRate: (base.pickupRate ?? 1) * (route.pickupRate ?? 1),
    damageBonus: (base.damageBonus ?? 0) + (route.damageBonus ?? 0),
    scoreBonus: (base.scoreBonus ?? 0) + (route.scoreBonus ?? 0),
  };
}

/** Factor on every score gain: 1 in the first sector, 0.1 more in each further one. */
export function sectorScoreMultiplier(index = run.levelIndex): number {
  return 1 + 0.1 * Math.max(0, Number(index) || 0);
}

exposeToConsole({ getFairSectorDifficulty, getSectorModifier, sectorScoreMultiplier });
