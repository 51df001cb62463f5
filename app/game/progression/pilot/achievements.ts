/**
 * Pays achievements, each once and as soon as it is reached. After a sign-in, everything reached in past runs is paid
 * together.
 */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { isSignedIn } from "../../core/state/signed-in";
import { measureValue } from "./achievement-measures";
import { queueAchievementNotice, queuePastAchievementsNotice, showNextNotice } from "./achievement-notices";
import { ACHIEVEMENTS, type AchievementRow, TITLES, type TitleId, TRAILS, type TrailId } from "./achievements.data";
import { paidAchievements, setTitle, setTrail, titleLabel, titlesOwned, trailsOwned } from "./owned-rewards";

declare module "../../core/services" {
  interface Services {
    virizaAchievements: {
      version: string;
      /** `cur` returns the pilot's progress. */
      list: readonly (AchievementRow & { cur(): number })[];
      titles: typeof TITLES;
      trails: typeof TRAILS;
      /** Pays all achievements that are due. `silent` shows one summary instead of a notice for each. */
      check(silent?: boolean): void;
      /** The text of a title; empty for an unknown id. */
      titleLabel(id: string): string;
      titlesOwned(): TitleId[];
      trailsOwned(): TrailId[];
      /** Equips a title or trail. An id that the pilot doesn't own removes the current one. */
      setTitle(id: string): void;
      setTrail(id: string): void;
      render(): void;
    };
  }
}

function check(silent = false): void {
  const paid = paidAchievements();
  const due = ACHIEVEMENTS.filter((row) => !paid[row.id] && measureValue(row.measure) >= row.target);
  if (due.length === 0) return;
  let coins = 0;
  for (const { id, name, reward } of due) {
    paid[id] = 1;
    payOnce(`achievement:${id}`, reward.coins, name);
    coins += reward.coins;
  }
  if (!silent) due.forEach(queueAchievementNotice);
  else if (progress.tutorialComplete) queuePastAchievementsNotice(due.length, coins);
  ops.saveProgress();
  ops.updateHud();
  ops.renderMenus();
}

/**
 * Waits this long after page load and after a sign-in: until then, the synced record may still replace the local one.
 */
const AFTER_LOAD_MS = 6000;
const AFTER_SIGN_IN_MS = 4000;

/** Whether the achievements of the pilot's past runs have been paid. */
let isPastPaid = false;
let payPastAt = AFTER_LOAD_MS;

function payPastAchievements(): void {
  if (isPastPaid || !isSignedIn()) return;
  ops.saveProgress(true); // also merges what another tab has already been paid
  isPastPaid = true;
  check(true);
}

function checkNewAchievements(): void {
  if (isPastPaid && isSignedIn()) check();
}

on("ready", () => {
  window.addEventListener("viriza-account-changed", () => {
    isPastPaid = false;
    payPastAt = clock.now() + AFTER_SIGN_IN_MS;
  });
  window.addEventListener("viriza-live-count", checkNewAchievements);
});

// Before the run is counted, so that "First flight" gets a notice of its own.
on("runStarting", payPastAchievements);

// Measures that are not lifetime counters, such as sectors, levels and guns, change with the record.
on("savingProgress", checkNewAchievements);

on("frame", (now) => {
  if (!isPastPaid && now >= payPastAt) payPastAchievements();
  showNextNotice(now);
});

publish("virizaAchievements", {
  version: "1.3.1",
  list: ACHIEVEMENTS.map((row) => ({ ...row, cur: () => measureValue(row.measure) })),
  titles: TITLES,
  trails: TRAILS,
  check,
  titleLabel,
  titlesOwned,
  trailsOwned,
  setTitle,
  setTrail,
  render: () => ops.renderMenus(),
});
