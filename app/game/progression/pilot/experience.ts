/** What brings a pilot experience, and how it is told: kills beside the ship, sectors and levels as notices. */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { isOpen } from "../../core/state/unlocks";
import { addMastery, addMaterials, addXp, getMega, MATERIALS_PER_LEVEL } from "./growth";
import { areNoticesInSight } from "./notices-in-sight";

const START_XP = 5;

/** What a kill pays, and the words for so many of its kind. */
interface Kill {
  kind: string;
  xp: number;
  color: string;
  say(sum: number): string;
}

const METEOR: Kill = { kind: "xp", xp: 7, color: "#49f5ff", say: (sum) => `+${sum} XP` };
const BOSS_METEOR: Kill = { kind: "core-xp", xp: 24, color: "#ff7a1a", say: (sum) => `VIRIZA CORE +${sum} XP` };
const RAIDER: Kill = { kind: "enemy-xp", xp: 12, color: "#ffcf4a", say: (sum) => `ENEMY +${sum} XP` };
const BOSS: Kill = { kind: "boss-xp", xp: 35, color: "#ff7a1a", say: (sum) => `BOSS BREAK +${sum} XP` };

function payFor({ kind, xp, color, say }: Kill): void {
  earn(xp);
  ops.showPop(kind, say, xp, color);
}

/** What has been reached and not been told yet: levels, be it in the last run, and a cleared sector's experience. */
let newLevels = 0;
let clearXp = 0;

function earn(xp: number): void {
  const gained = addXp(xp);
  if (!isTraining()) newLevels += gained;
}

on("runStarted", () => {
  clearXp = 0;
  earn(START_XP);
  if (!isTraining() && run.activeRoute && isOpen("routes"))
    ops.showMegaToast(`Route selected: ${run.activeRoute.name}`);
});

on("sectorCleared", () => {
  const sector = Math.max(0, run.levelIndex);
  const xp = 40 + 8 * sector;
  addMaterials(8 + Math.floor(sector / 2));
  earn(xp);
  clearXp = xp;
});

on("enemyDestroyed", ({ isBoss }, ending) => {
  if (ending !== "shot") return;
  addMastery(isBoss ? 5 : 1);
  payFor(isBoss ? BOSS : RAIDER);
});

on("meteorDestroyed", ({ isBoss }, ending) => {
  if (ending !== "shot") return;
  addMastery(1, "weapon");
  payFor(isBoss ? BOSS_METEOR : METEOR);
});

/** It can wait: nobody reads of it while the coach speaks, a boss strikes or a choice is to be made. */
function isQuiet(): boolean {
  if (!areNoticesInSight()) return false;
  if (!run.gameRunning) return true;
  const subject = ops.bannerSubject();
  return !ops.isCoachSpeaking() && subject !== "danger" && subject !== "boss";
}

on("frame", () => {
  if ((newLevels === 0 && clearXp === 0) || !isQuiet()) return;
  if (clearXp > 0) ops.showMegaToast(`Sector clear: +${clearXp} XP`, "level");
  if (newLevels > 0) {
    const materials = MATERIALS_PER_LEVEL * newLevels;
    ops.showMegaToast(`Pilot Level ${getPilotLevel()}! +${materials} materials`, "level");
  }
  newLevels = clearXp = 0;
});

wrap("showPop", "experience", (next) => (kind, say, amount, color) => {
  if (getMega().combatText !== false) next(kind, say, amount, color);
});
