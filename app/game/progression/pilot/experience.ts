/** Awards experience (XP). Kills show it as text next to the ship; cleared sectors and new levels show a notice. */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { isUnlocked } from "../../core/state/unlocks";
import { canShowNotices } from "./can-show-notices";
import { addMastery, addMaterials, addXp, getMega, MATERIALS_PER_LEVEL } from "./growth";

const START_XP = 5;

/** The XP for a kill, and its text. Quick kills of the same kind share one text with their sum. */
interface KillReward {
  kind: string;
  xp: number;
  color: string;
  text(sum: number): string;
}

const METEOR: KillReward = { kind: "xp", xp: 7, color: "#49f5ff", text: (sum) => `+${sum} XP` };
const BOSS_METEOR: KillReward = {
  kind: "core-xp",
  xp: 24,
  color: "#ff7a1a",
  text: (sum) => `VIRIZA CORE +${sum} XP`,
};
const RAIDER: KillReward = { kind: "enemy-xp", xp: 12, color: "#ffcf4a", text: (sum) => `ENEMY +${sum} XP` };
const BOSS: KillReward = { kind: "boss-xp", xp: 35, color: "#ff7a1a", text: (sum) => `BOSS BREAK +${sum} XP` };

function awardKill({ kind, xp, color, text }: KillReward): void {
  earn(xp);
  ops.showPop(kind, text, xp, color);
}

/** New levels and the XP for a cleared sector that no notice has shown yet. Levels can be from the last run. */
let newLevels = 0;
let sectorXp = 0;

function earn(xp: number): void {
  const gained = addXp(xp);
  if (!isTraining()) newLevels += gained;
}

on("runStarted", () => {
  sectorXp = 0;
  earn(START_XP);
  if (!isTraining() && run.activeRoute && isUnlocked("routes"))
    ops.showMegaToast(`Route selected: ${run.activeRoute.name}`);
});

on("sectorCleared", () => {
  const sector = Math.max(0, run.levelIndex);
  const xp = 40 + 8 * sector;
  addMaterials(8 + Math.floor(sector / 2));
  earn(xp);
  sectorXp = xp;
});

on("enemyDestroyed", ({ isBoss }, ending) => {
  if (ending !== "shot") return;
  addMastery(isBoss ? 5 : 1);
  awardKill(isBoss ? BOSS : RAIDER);
});

on("meteorDestroyed", ({ isBoss }, ending) => {
  if (ending !== "shot") return;
  addMastery(1, "weapon");
  awardKill(isBoss ? BOSS_METEOR : METEOR);
});

/** Whether the pilot has time to read a notice: no boss attack, no coach and no choice to make. */
function isQuiet(): boolean {
  if (!canShowNotices()) return false;
  if (!run.gameRunning) return true;
  const subject = ops.bannerSubject();
  return !ops.isCoachSpeaking() && subject !== "danger" && subject !== "boss";
}

on("frame", () => {
  if ((newLevels === 0 && sectorXp === 0) || !isQuiet()) return;
  if (sectorXp > 0) ops.showMegaToast(`Sector clear: +${sectorXp} XP`, "level");
  if (newLevels > 0) {
    const materials = MATERIALS_PER_LEVEL * newLevels;
    ops.showMegaToast(`Pilot Level ${getPilotLevel()}! +${materials} materials`, "level");
  }
  newLevels = sectorXp = 0;
});

// The pilot can switch these texts off.
wrap("showPop", "experience", (next) => (kind, text, amount, color) => {
  if (getMega().combatText !== false) next(kind, text, amount, color);
});
