/** The base class of all missions. A mission is won or lost once, shows a banner and pays its reward. */

import { speak } from "../../core/browser/speak";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import type { VirizaRecord } from "../../core/state/records";
import { isBetweenWaves, run } from "../../core/state/run";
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

  /** Tells the player what to do. */
  get intro(): string {
    return MISSIONS[this.id].intro;
  }

  /** The progress as text. */
  abstract progress(): string;
  /** The progress from 0 to 1. */
  abstract fraction(): number;

  /** Called in each simulation step. */
  step(): void {}
  /** Called when a meteor hits the deck. */
  onDeckHit(_meteor: VirizaRecord): void {}
  /** Called when a rammer is shot down before it has charged. */
  onRammerDown(): void {}
  /** Called when the ship loses hull. */
  onHullLoss(): void {}

  /** Called when the wave ends with the mission undecided. It is won, unless a subclass says otherwise. */
  onWaveEnd(): void {
    this.win();
  }

  /** Removes its objects from the deck. */
  clear(): void {}

  /** Draws its objects. Called in each frame. */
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
    showMissionBanner(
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
    showMissionBanner("Mission failed", this.title, reason, LOST);
  }
}

/** Shows a banner; in countdowns a short notice, because a banner would hide the seconds. */
export function showMissionBanner(kicker: string, title: string, text: string, color: string): void {
  speak(`${title}: ${text}`, 3200);
  if (isBetweenWaves()) ops.showMegaToast(`${kicker}: ${text}`, "goal");
  else ops.showBanner({ id: "missionBanner", about: "mission", kicker, title, text, color, ms: 3200 });
}
