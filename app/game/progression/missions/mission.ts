/** What all missions have in common: they are won or lost once, say so, and pay. Each kind is a class of its own. */

import { speak } from "../../core/browser/spoken";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { perkRun } from "../perks/perk-levels";
import { MISSIONS, type MissionId } from "./missions.data";

export const missionStats = { done: 0, failed: 0 };

const WON = "#7dff9a";
const LOST = "#ff5a5a";

export abstract class Mission {
  state: "active" | "done" | "failed" = "active";

  constructor(readonly id: MissionId) {}

  get title(): string {
    return MISSIONS[this.id].title;
  }

  /** What to do, told at the start. */
  get intro(): string {
    return MISSIONS[this.id].intro;
  }

  /** How far it has come, in words and as a share. */
  abstract progress(): string;
  abstract share(): number;

  /** One step of play. */
  step(): void {}
  /** A meteor has struck the deck. */
  onDeckStrike(_meteor: VirizaRecord): void {}
  /** A rammer was shot down before it charged. */
  onRammerDown(): void {}
  /** The ship has lost hull. */
  onHullLoss(): void {}

  /** The wave is over. */
  judge(): void {
    this.win();
  }

  /** It leaves the deck. */
  clear(): void {}

  /** Writes what is seen of it into the next picture. */
  draw(): void {}

  win(): void {
    if (this.state !== "active") return;
    this.state = "done";
    missionStats.done++;
    services.virizaLive?.count("missions");
    const sector = run.levelIndex + 1;
    const coins = 40 + 12 * sector;
    earnCoins(coins);
    const points = ops.addRunScore(200 * sector);
    perkRun.rareNext = true;
    tell(
      "Mission complete",
      this.title,
      `+${coins} coins, +${formatScore(points)} points, next perk is rare or better`,
      WON,
    );
    playLevelUpSound(1);
  }

  lose(reason: string): void {
    if (this.state !== "active") return;
    this.state = "failed";
    missionStats.failed++;
    tell("Mission failed", this.title, reason, LOST);
  }
}

/** Says it on the stage. While a countdown has the stage for itself, a notice tells what came of a mission. */
export function tell(kicker: string, title: string, text: string, color: string): void {
  speak(`${title}: ${text}`, 3200);
  if (ops.bannerSubject() === "countdown") ops.showMegaToast(`${kicker}: ${text}`, "goal");
  else ops.showBanner({ id: "missionBanner", about: "mission", kicker, title, text, color, ms: 3200 });
}
