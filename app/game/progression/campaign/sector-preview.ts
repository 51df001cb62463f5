/** The campaign map's preview of a sector: its kind, boss, waves and conditions if a run started there now. */

import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";

export type SectorKind = "patrol" | "elite" | "boss" | "final";

export function sectorKind(sector: number): SectorKind {
  if (sector === LEVELS.length) return "final";
  if (sector % 5 === 0) return "boss";
  return sector % 3 === 0 ? "elite" : "patrol";
}

export interface SectorPreview {
  conditions?: { name: string; description: string };
  waves: { meteors: number; raiders: number; boss: boolean }[];
  /** Name of the sector's boss. */
  boss: string;
}

/**
 * Uses the same rules as a real run. They read the run's state, so this puts the sector into it for a moment and
 * restores it afterwards.
 */
export function sectorPreview(sector: number): SectorPreview {
  const { mode, levelIndex, waveIndex, activeRoute, tutorialMode } = run;
  const preview: SectorPreview = { waves: [], boss: bossNameOf(sector, "") };
  try {
    const start = ops.getRunStart({ sector });
    Object.assign(run, {
      mode: "",
      levelIndex: start.levelIndex,
      activeRoute: start.route,
      tutorialMode: ops.needsTraining(),
    });
    const { name, description } = getSectorModifier();
    preview.conditions = { name, description };
    for (run.waveIndex = 1; run.waveIndex <= WAVES_PER_LEVEL; run.waveIndex++) {
      const { regularTarget, enemyTarget, boss } = ops.getWavePlan();
      preview.waves.push({ meteors: regularTarget, raiders: enemyTarget, boss });
    }
  } catch (error) {
    console.error("A sector's preview is incomplete:", error);
  } finally {
    Object.assign(run, { mode, levelIndex, waveIndex, activeRoute, tutorialMode });
  }
  return preview;
}
