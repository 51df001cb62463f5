/**
 * Achievements: each pays once, at the moment when it is reached. What a pilot had reached before this page knew of it
 * is paid together.
 */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { isSignedIn } from "../../core/state/signed-in";
import { tellNext, tellOfAchievement, tellOfPastFlights } from "./achievement-notices";
import { ACHIEVEMENTS, type AchievementRow, TITLES, type TitleId, TRAILS, type TrailId } from "./achievements.data";
import { figureOf } from "./career-figures";
import { paidAchievements, setTitle, setTrail, titleLabel, titlesOwned, trailsOwned } from "./owned-rewards";

declare module "../../core/services" {
  interface Services {
    virizaAchievements: {
      version: string;
      /** With `cur`, how far the pilot has come in each. */
      list: readonly (AchievementRow & { cur(): number })[];
      titles: typeof TITLES;
      trails: typeof TRAILS;
      /** Pays what is due; silent: in one summary. */
      check(silent?: boolean): void;
      /** The words of a title; none for an id that is no title. */
      titleLabel(id: string): string;
      titlesOwned(): TitleId[];
      trailsOwned(): TrailId[];
      /** Wears a title or a trail; one that the pilot does not own takes off the present one. */
      setTitle(id: string): void;
      setTrail(id: string): void;
      render(): void;
    };
  }
}

function check(silent = false): void {
  const paid = paidAchievements();
  const due = ACHIEVEMENTS.filter((row) => !paid[row.id] && figureOf(row.measure) >= row.target);
  if (due.length === 0) return;
  let coins = 0;
  for (const { id, name, reward } of due) {
    paid[id] = 1;
    payOnce(`achievement:${id}`, reward.coins, name);
    coins += reward.coins;
  }
  if (!silent) due.forEach(tellOfAchievement);
  else if (progress.tutorialComplete) tellOfPastFlights(due.length, coins);
  ops.saveProgress();
  ops.updateHud();
  ops.renderMenus();
}

/** From the page's start, and from a sign-in, until the record is the pilot's own: what is told earlier may be lost. In ms. */
const LOADED_MS = 6000;
const SETTLED_MS = 4000;

/** The pilot's past flights have been looked through. */
let isPilotKnown = false;
let lookAt = LOADED_MS;

function lookThroughPast(): void {
  if (isPilotKnown || !isSignedIn()) return;
  ops.saveProgress(true); // brings in what another tab has been paid
  isPilotKnown = true;
  check(true);
}

function checkKnownPilot(): void {
  if (isPilotKnown && isSignedIn()) check();
}

on("ready", () => {
  window.addEventListener("viriza-account-changed", () => {
    isPilotKnown = false;
    lookAt = clock.now() + SETTLED_MS;
  });
  window.addEventListener("viriza-live-count", checkKnownPilot);
});

// The first flight of all belongs to the run, not to the past.
on("runStarting", lookThroughPast);

// Whatever else is measured changes the record: a sector, a level, a gun.
on("savingProgress", checkKnownPilot);

on("frame", (now) => {
  if (!isPilotKnown && now >= lookAt) lookThroughPast();
  tellNext(now);
});

publish("virizaAchievements", {
  version: "1.3.1",
  list: ACHIEVEMENTS.map((row) => ({ ...row, cur: () => figureOf(row.measure) })),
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
