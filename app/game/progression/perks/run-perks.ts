/** Perks belong to one run: each break offers some, they add up, and they go with the run. */

import { isLastFightOver } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { forgetBlasts, runBlasts } from "./chain-reaction";
import { endNaniteBreak, startNaniteBreak, tickNanites } from "./nanites";
import { drawPerkChips } from "./perk-chips";
import { type PerkRunRecord, perkRun } from "./perk-levels";
import { choose, closeOffer, grant, pickForPilot, showOffer } from "./perk-offer";
import { rollPerks } from "./perk-roll";
import { forgetVolleys } from "./perk-shots";
import { PERKS, type PerkId, type PerkRow } from "./perks.data";
import { comeBack } from "./second-wind";
import { dismissWingmen, flyWingmen } from "./wingmen";

declare module "../../core/services" {
  interface Services {
    virizaPerks: {
      version: string;
      perks: readonly PerkRow[];
      run: PerkRunRecord;
      /** Gives one level of a perk. */
      grant(id: PerkId, auto?: boolean): void;
      /** Draws so many cards. */
      roll(count?: number): PerkRow[];
      showOffer(cards: readonly PerkRow[]): void;
      /** Takes a perk in place of the open offer, be it one of its cards or not. */
      choose(id: PerkId, auto?: boolean): void;
      reset(): void;
    };
  }
}

function reset(): void {
  perkRun.stacks = {};
  perkRun.secondWindUsed = false;
  endNaniteBreak();
  closeOffer();
  forgetBlasts();
  forgetVolleys();
  dismissWingmen();
  drawPerkChips();
}

on("fieldCleared", reset);

/** Whoever reports on a run that is over can read its perks for so many ms. */
const KEPT_MS = 50;

wrap("gameOver", "perks", (next) => (message) => {
  if (comeBack()) {
    drawPerkChips();
    return false;
  }
  const isOver = next(message);
  if (isOver) {
    closeOffer();
    setTimeout(() => run.gameRunning || reset(), KEPT_MS);
  }
  return isOver;
});

on("breakStarted", () => {
  startNaniteBreak();
  if (isOpen("perks") && !run.tutorialMode && !isLastFightOver()) showOffer(rollPerks(services.__perkCards));
});

on("breakEnded", () => {
  endNaniteBreak();
  pickForPilot();
});

export function stepPerks(): void {
  runBlasts();
  flyWingmen();
  tickNanites();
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
