/** The perks of a run: offers in breaks, their effects in each simulation step, and the reset after the run. */

import { isLastSectorCleared } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { clearBlasts, stepBlasts } from "./chain-reaction";
import { onNaniteBreakEnd, onNaniteBreakStart, stepNanites } from "./nanites";
import { drawPerkChips } from "./perk-chips";
import { type PerkRunRecord, perkRun } from "./perk-levels";
import { autoPickPerk, choose, closeOffer, grant, showOffer } from "./perk-offer";
import { rollPerks } from "./perk-roll";
import { resetVolleyCount } from "./perk-shots";
import { PERKS, type PerkId, type PerkRow } from "./perks.data";
import { trySecondWind } from "./second-wind";
import { removeWingmen, stepWingmen } from "./wingmen";

declare module "../../core/services" {
  interface Services {
    virizaPerks: {
      version: string;
      perks: readonly PerkRow[];
      run: PerkRunRecord;
      /** Grants one level of a perk. */
      grant(id: PerkId, auto?: boolean): void;
      /** Picks random perks for an offer. */
      roll(count?: number): PerkRow[];
      showOffer(cards: readonly PerkRow[]): void;
      /** Closes the open offer and grants this perk, whether it was among the cards or not. */
      choose(id: PerkId, auto?: boolean): void;
      reset(): void;
    };
  }
}

function reset(): void {
  perkRun.stacks = {};
  perkRun.secondWindUsed = false;
  onNaniteBreakEnd();
  closeOffer();
  clearBlasts();
  resetVolleyCount();
  removeWingmen();
  drawPerkChips();
}

on("runStarting", reset);
on("fieldCleared", () => {
  clearBlasts();
  removeWingmen();
});

/** The perks stay readable for this long after the run, in ms, for the reports of its end. */
const RESET_DELAY_MS = 50;

wrap("gameOver", "perks", (next) => (message) => {
  if (trySecondWind()) {
    drawPerkChips();
    return false;
  }
  const isOver = next(message);
  if (isOver) {
    closeOffer();
    setTimeout(() => run.gameRunning || reset(), RESET_DELAY_MS);
  }
  return isOver;
});

on("breakStarted", () => {
  onNaniteBreakStart();
  if (isUnlocked("perks") && !run.tutorialMode && !isLastSectorCleared()) showOffer(rollPerks(services.__perkCards));
});

on("breakEnded", () => {
  onNaniteBreakEnd();
  autoPickPerk();
});

export function stepPerks(): void {
  stepBlasts();
  stepWingmen();
  stepNanites();
}

publish("virizaPerks", {
  version: "1.3.1",
  perks: PERKS,
  run: perkRun,
  grant,
  roll: rollPerks,
  showOffer,
  choose,
  reset,
});
