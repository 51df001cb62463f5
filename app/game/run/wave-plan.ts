/** What a sector and its waves ask of the pilot, before the balance has its say. */
import { WAVES_PER_LEVEL } from "../core/constants";
import { define, ops } from "../core/operations";
import type { SectorDifficulty, WavePlan } from "../core/records";
import { run } from "../core/run";
import {
  type CampaignRoute,
  getSoftLateDifficultyIndex,
  LEVELS,
  SECTOR_MODIFIERS,
  type SectorModifier,
} from "../core/tables";

declare module "../core/operations" {
  interface Operations {
    /** The sector as the health and speed formulas see it. */
    getFairSectorDifficulty(): SectorDifficulty;
    /** What the present wave asks for. */
    getWavePlan(): WavePlan;
    /** The sector's modifier joined with the active route. Only read it. */
    getSectorModifier(): Readonly<SectorModifier>;
  }
}

define("getFairSectorDifficulty", () => {
  const sector = run.levelIndex + 1;
  const postSectorSix = Math.max(0, sector - 6);
  return {
    sector,
    postSectorSix,
    rawLateIndex: postSectorSix,
    earlyIndex: Math.min(run.levelIndex, 5),
    lateIndex: getSoftLateDifficultyIndex(postSectorSix),
  };
});

define("getWavePlan", () => {
  const { waveIndex } = run;
  const boss = waveIndex >= WAVES_PER_LEVEL;
  const { regularTarget, enemyTarget } = run.tutorialMode ? trainingTargets(waveIndex) : targets(waveIndex);
  return { regularTarget, enemyTarget, boss, totalTarget: regularTarget + enemyTarget + (boss ? 1 : 0) };
});

function trainingTargets(wave: number) {
  return { regularTarget: 3 + wave, enemyTarget: wave > 1 ? 1 : 0 };
}

function targets(wave: number) {
  const { earlyIndex, lateIndex } = ops.getFairSectorDifficulty();
  const onEliteRoute = run.activeRoute?.id === "elite";
  return {
    regularTarget: Math.round(5 + 1.8 * earlyIndex + 1.1 * lateIndex + 3 * wave),
    enemyTarget: Math.min(4, 1 + (wave > 1 ? 1 : 0) + Math.floor(lateIndex / 3) + (onEliteRoute ? 1 : 0)),
  };
}

/** The last answer of `getSectorModifier` with what it was made from: the fight asks for it at every shot. */
const joined = {
  base: null as SectorModifier | null,
  route: null as CampaignRoute | null,
  modifier: SECTOR_MODIFIERS[0] as SectorModifier,
};

define("getSectorModifier", () => {
  const id = (LEVELS[run.levelIndex] ?? LEVELS[0])?.modifier;
  const base = SECTOR_MODIFIERS.find((row) => row.id === id) ?? (SECTOR_MODIFIERS[0] as SectorModifier);
  const route = run.activeRoute;
  if (joined.base !== base || joined.route !== route) {
    joined.base = base;
    joined.route = route;
    joined.modifier = route ? joinRoute(base, route) : base;
  }
  return joined.modifier;
});

function joinRoute(base: SectorModifier, route: CampaignRoute): SectorModifier {
  return {
    ...base,
    name: `${route.name} / ${base.name}`,
    description: `${route.description} ${base.description}`,
    enemyRate: base.enemyRate * (route.enemyRate ?? 1),
    virizaRate: base.virizaRate * (route.virizaRate ?? 1),
    coinRate: base.coinRate * (route.coinRate ?? 1),
    damageBonus: (base.damageBonus ?? 0) + (route.damageBonus ?? 0),
    scoreBonus: (base.scoreBonus ?? 0) + (route.scoreBonus ?? 0),
  };
}
