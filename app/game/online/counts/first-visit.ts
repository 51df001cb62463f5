/**
 * Tells the service, without a name and once per device, how far a newcomer gets on the way into the game. It comes
 * before the game itself: a visit counts also when that never finishes loading.
 */

import { markFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageGet, safeStorageSet, storedTexts } from "../../core/browser/storage";
import { publish } from "../../core/services";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { installId, platform } from "./device";
import { mayReport, sendCount } from "./report";

const FIRST_DAY_KEY = "virizaFirstVisitDay";
const TRACKED_KEY = "virizaFunnelTracked";
const SENT_KEY = "virizaFunnelSent";
const DAY_MS = 86_400_000;
const VERSION = "1.3.1";

/** Reports of leaving in one page load, and the milliseconds between two of them. */
const MOST_LEAVES = 20;
const LEAVE_GAP_MS = 4000;

export type Step =
  | "visit"
  | "day2"
  | "week"
  | "menu"
  | "login-screen"
  | "ready"
  | "guest"
  | "signin"
  | "run-start"
  | "wave1"
  | "sector2"
  | "run-end"
  | "tutorial-skipped"
  | "guest-autostart";

declare module "../../core/services" {
  interface Services {
    virizaFunnel: {
      version: string;
      /** Reports a step once per device, and only on one whose first visit was counted. */
      step(name: string): void;
      /** What this device has reported. */
      sent: ReadonlySet<string>;
      iid: string;
    };
  }
}

/** Where the newcomer is. The game fills it in once it is there; times are on the page's clock, 0 = not yet. */
export const newcomer = { menuMs: 0, readyMs: 0, maxWave: 0, maxSector: 0, runs: 0, isFlying: false };

export const sent = new Set(storedTexts(SENT_KEY));

export const isTracked = () => safeStorageGet(TRACKED_KEY) === "1";

function send(fields: object): void {
  const body = { v: VERSION, iid: installId(), platform: platform(), ms: Math.round(performance.now()), ...fields };
  sendCount("/api/funnel", body);
}

function report(step: Step): void {
  if (sent.has(step) || !mayReport()) return;
  sent.add(step);
  safeStorageSet(SENT_KEY, JSON.stringify([...sent]));
  send({ step });
}

export function reportStep(step: Step): void {
  if (isTracked()) report(step);
}

/** Counts the visit, once per page load. */
export function countVisit(): void {
  publish("virizaFunnel", {
    version: VERSION,
    step: (name) => reportStep(name as Step),
    sent,
    iid: installId(),
  });
  const today = Math.floor(Date.now() / DAY_MS);
  const firstDay = Number(safeStorageGet(FIRST_DAY_KEY)) || 0;
  if (firstDay > 0) {
    if (today > firstDay) reportStep("day2");
    if (today >= firstDay + 7) reportStep("week");
    return;
  }
  safeStorageSet(FIRST_DAY_KEY, String(today));
  // Pilots from before visits were counted have a record already.
  if (safeStorageGet(STORAGE_KEY) !== null || safeStorageGet(SESSION_KEY) !== null) return;
  safeStorageSet(TRACKED_KEY, "1");
  markFreshDevice();
  report("visit");
  reportLeaving();
}

function stage(): string {
  if (!newcomer.menuMs) return "loading";
  if (!newcomer.readyMs) return "loading-screen";
  if (newcomer.isFlying) return "run";
  return newcomer.runs > 0 ? "after-run" : "menu";
}

/** Where somebody was who leaves, or only looks away: the last report tells. */
function reportLeaving(): void {
  let reports = 0;
  let lastAt = Number.NEGATIVE_INFINITY;
  const leave = () => {
    const now = performance.now();
    if (reports >= MOST_LEAVES || now - lastAt < LEAVE_GAP_MS || !mayReport()) return;
    reports++;
    lastAt = now;
    const { menuMs, readyMs, maxWave, maxSector, runs } = newcomer;
    const sec = Math.round(now / 1000);
    send({ step: "leave", stage: stage(), sec, menuMs, readyMs, wave: maxWave, sector: maxSector, runs });
  };
  window.addEventListener("pagehide", leave);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) leave();
  });
}
