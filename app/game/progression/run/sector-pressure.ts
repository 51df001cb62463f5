/** How the present sector presses on the pilot: by its place in the campaign, its modifier and the route to it. */
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import {
  type CampaignRoute,
  getSoftLateDifficultyIndex,
  LEVELS,
  SECTOR_MODIFIERS,
  type SectorModifier,
} from "../../core/tables";

/** The sector as the health and speed formulas see it. */
export interface SectorDifficulty {
  /** Counted from 1. */
  sector: number;
  postSectorSix: number;
  rawLateIndex: number;
  /** 0 to 5. */
  earlyIndex: number;
  /** Grows ever more slowly from sector 7 on. */
  lateIndex: number;
}

declare module "../../core/operations" {
  interface Operations {
    /** The sector as the health and speed formulas see it. */
    getFairSectorDifficulty(): SectorDifficulty;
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

/** The last answer of `getSectorModifier` and what it was made for: the fight asks for it at every shot. */
const joined = {
  levelIndex: -1,
  route: null as CampaignRoute | null,
  modifier: SECTOR_MODIFIERS[0] as SectorModifier,
};

define("getSectorModifier", () => {
  const { levelIndex, activeRoute: route } = run;
  if (joined.levelIndex !== levelIndex || joined.route !== route) {
    const id = LEVELS[levelIndex]?.modifier;
    const base = SECTOR_MODIFIERS.find((row) => row.id === id) ?? (SECTOR_MODIFIERS[0] as SectorModifier);
    Object.assign(joined, { levelIndex, route, modifier: route ? joinRoute(base, route) : base });
  }
  return joined.modifier;
});

function joinRoute(base: SectorModifier, route: CampaignRoute): SectorModifier {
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
