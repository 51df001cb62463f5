/** Reports each run anonymously: where it ended and why, with which ship and gun, and how smoothly the game ran. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { getPilotLevel, getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { installId, platform } from "./device";
import { canReport, sendReport } from "./report";

const VERSION = "1.3.1";
/** Frame rates are kept for this many seconds of play. */
const MAX_SAMPLES = 1800;

type Reason = "carrier" | "hull" | "won" | "other" | "restart" | "quit";

/** The current run. */
const record = {
  active: false,
  /** ms since the epoch. */
  startedAt: 0,
  /** From 1. */
  startSector: 1,
  /** Frame rate in each second of play. */
  fps: [] as number[],
  /** The counters of the wave missions at the start of the run. */
  missions: { done: 0, failed: 0 },
};

declare module "../../core/services" {
  interface Services {
    virizaTelemetry: {
      version: string;
      run: typeof record;
      /** Ends the record and sends it. Does nothing if there is none. */
      finish(reason: Reason): void;
      /** Whether reports may be sent. */
      enabled(): boolean;
      platform(): string;
    };
  }
}

const missionStats = () => ({ done: 0, failed: 0, ...services.virizaMissions?.stats });

function startRecord(): void {
  Object.assign(record, {
    active: true,
    startedAt: Date.now(),
    startSector: run.levelIndex + 1,
    fps: [],
    missions: missionStats(),
  });
}

/** When the current second of play began, in ms since the page was opened; 0 before the first frame. */
let secondAt = 0;
let frames = 0;

on("frame", (now) => {
  if (!record.active || !isPlaying() || !secondAt) {
    secondAt = now;
    frames = 0;
    return;
  }
  frames++;
  const length = now - secondAt;
  if (length < 1000) return;
  record.fps.push(Math.round((1000 * frames) / length));
  if (record.fps.length > MAX_SAMPLES) record.fps.shift();
  secondAt = now;
  frames = 0;
});

function finish(reason: Reason): void {
  if (!record.active) return;
  record.active = false;
  const fps = record.fps.toSorted((a, b) => a - b);
  const { done, failed } = missionStats();
  const isEndless = run.mode === "endless";
  sendReport("/api/telemetry", {
    v: VERSION,
    iid: installId(),
    platform: reportedPlatform(),
    mode: isEndless ? "endless" : "campaign",
    startSector: record.startSector,
    endSector: run.levelIndex + 1,
    wave: run.waveIndex,
    endlessWaves: isEndless ? (services.virizaEndless?.run.waves ?? 0) : 0,
    durationS: Math.round((Date.now() - record.startedAt) / 1000),
    reason,
    score: run.score,
    weapon: progress.weapon,
    weaponLevel: getWeaponLevel(progress.weapon),
    hero: progress.hero,
    pilotLevel: getPilotLevel(),
    perks: Object.entries(services.virizaPerks?.run.stacks ?? {})
      .filter(([, stacks]) => stacks > 0)
      .map(([id, stacks]) => `${id}:${stacks}`),
    missionsDone: done - record.missions.done,
    missionsFailed: failed - record.missions.failed,
    fpsMedian: fps[Math.floor(fps.length / 2)] ?? 0,
    fpsLow: fps[Math.floor(fps.length / 10)] ?? 0,
    perfMode: services.virizaPerfGuard?.wasReduced ?? false,
    quality: ops.getGraphicsQuality(),
  });
}

const reportedPlatform = () => platform(runtimeProfile.isMobile);

wrap("startGame", "run-telemetry", (next) => (request) => {
  finish("restart");
  const started = next(request);
  if (started === true) startRecord();
  return started;
});

function reasonOf(message: string): Reason {
  if (run.carrierIntegrity <= 0) return "carrier";
  if (run.playerHealth <= 0) return "hull";
  return /cleared/i.test(message) ? "won" : "other";
}

wrap("gameOver", "run-telemetry", (next) => (message = "") => {
  const reason = reasonOf(message); // before the end of the run resets these values
  const isOver = next(message);
  if (isOver) finish(reason);
  return isOver;
});

on("ready", () => {
  window.addEventListener("pagehide", () => {
    if (run.gameRunning) finish("quit");
  });
});

publish("virizaTelemetry", { version: VERSION, run: record, finish, enabled: canReport, platform: reportedPlatform });
