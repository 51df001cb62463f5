/**
 * Reports how far newcomers get on their way into the game: anonymously, and each step once per device. This loads
 * before the game itself, so that visits also count when the game never finishes loading.
 */

import { markFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageGet, safeStorageSet, storedTexts } from "../../core/browser/storage";
import { publish } from "../../core/services";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { installId, platform } from "./device";
import { canReport, sendReport } from "./report";

const FIRST_DAY_KEY = "virizaFirstVisitDay";
const TRACKED_KEY = "virizaFunnelTracked";
const SENT_KEY = "virizaFunnelSent";
const DAY_MS = 86_400_000;
const VERSION = "1.3.1";

/** How many times a page load reports that the newcomer has left or hidden the page, and the least time in between. */
const MAX_LEAVE_REPORTS = 20;
const LEAVE_REPORT_GAP_MS = 4000;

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
      /** Reports a step, once per device. Only for devices whose first visit was counted. */
      step(name: string): void;
      /** The steps that this device has reported. */
      sent: ReadonlySet<string>;
      iid: string;
    };
  }
}

/** How far the newcomer is, updated by `newcomer-steps.ts`. Times are in ms since the page was opened; 0 = not yet. */
export const newcomer = { menuMs: 0, readyMs: 0, maxWave: 0, maxSector: 0, runs: 0, isFlying: false };

export const sent = new Set(storedTexts(SENT_KEY));

export const isTracked = () => safeStorageGet(TRACKED_KEY) === "1";

function send(fields: object): void {
  const body = { v: VERSION, iid: installId(), platform: platform(), ms: Math.round(performance.now()), ...fields };
  sendReport("/api/funnel", body);
}

function report(step: Step): void {
  if (sent.has(step) || !canReport()) return;
  sent.add(step);
  safeStorageSet(SENT_KEY, JSON.stringify([...sent]));
  send({ step });
}

export function reportStep(step: Step): void {
  if (isTracked()) report(step);
}

/** Counts the visit. Called once per page load. */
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
  // Players from before visits were counted already have progress.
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

/** Reports where newcomers are whenever they leave or hide the page. Only the last report counts. */
function reportLeaving(): void {
  let reportCount = 0;
  let lastReportAt = Number.NEGATIVE_INFINITY;
  const reportLeave = () => {
    const now = performance.now();
    if (reportCount >= MAX_LEAVE_REPORTS || now - lastReportAt < LEAVE_REPORT_GAP_MS || !canReport()) return;
    reportCount++;
    lastReportAt = now;
    const { menuMs, readyMs, maxWave, maxSector, runs } = newcomer;
    const sec = Math.round(now / 1000);
    send({ step: "leave", stage: stage(), sec, menuMs, readyMs, wave: maxWave, sector: maxSector, runs });
  };
  window.addEventListener("pagehide", reportLeave);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) reportLeave();
  });
}
