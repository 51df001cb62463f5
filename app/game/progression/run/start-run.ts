/** Starts a run: clears what the last one left, places it in the campaign and sets it going. */

import { resetShipAbilityState } from "../../combat/abilities/auto-cast-boost";
import { DASH_CHARGES } from "../../combat/flight/dash";
import { createPlayer } from "../../combat/ships/player-ship";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { freshRun, type RunState, run } from "../../core/state/run";
import { CAMPAIGN_ROUTES, type CampaignRoute, LEVELS } from "../../core/tables";
import { startEngineLoop } from "../../engine/audio/engine-sound";
import { playBackgroundMusic } from "../../engine/audio/soundtrack";
import { recordLocalScore } from "../record/score-records";
import { leaveCheckpoint } from "./checkpoint";
import { clearRunObjects } from "./clear-field";
import { closeMenu, resumeMenuPausedRun } from "./menu-pause";
import { applyLevel } from "./sector";
import { hideWaveBanner } from "./wave-banner";
import { prepareWave } from "./wave-start";

/** What a start asks for. Nobody keeps a wish for later: it is handed to the start itself. */
export interface RunRequest {
  /** The sector to begin in, from 1; without it the campaign goes on where it stopped. */
  sector?: number;
  mode?: RunState["mode"];
}

/** Where a run begins. */
export interface RunStart {
  /** Sector, from 0. */
  levelIndex: number;
  route: CampaignRoute;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * Starts a new run; false when it may not start. The play lease, outermost, refuses before anything has changed
     * and may answer later. Layers further in see only starts that happen, and pass the request on.
     */
    startGame(request?: RunRequest): boolean | Promise<boolean>;
    /** Where a run begins. A layer that knows better answers instead; the outermost has the last word. */
    getRunStart(request?: RunRequest): RunStart;
    /** The route that a run flies on when it begins in this sector (from 0); the map's preview shows the same. */
    getStartRoute(levelIndex: number): CampaignRoute;
    /** Whether a run that begins now is the pilot's training. */
    needsTraining(): boolean;
  }
}

const FIRST_DANGER_EVENT_MS = 18_000;

define("needsTraining", () => !progress.tutorialComplete);

define("getStartRoute", (levelIndex) => CAMPAIGN_ROUTES[levelIndex % CAMPAIGN_ROUTES.length] as CampaignRoute);

define("getRunStart", (request) => {
  const levelIndex = Math.min(LEVELS.length, Math.max(1, Math.floor(request?.sector ?? 1))) - 1;
  return { levelIndex, route: ops.getStartRoute(levelIndex) };
});

define("startGame", (request) => {
  emit("runStarting");
  if (run.gameRunning) recordLocalScore(); // the pilot has given up a run for this one
  countStart();
  clearRunObjects();
  leaveCheckpoint();
  hideWaveBanner();
  createPlayer();

  const now = clock.now();
  const { levelIndex, route } = ops.getRunStart(request);
  Object.assign(run, freshRun(), {
    outcome: "",
    mode: request?.mode ?? "",
    tutorialMode: ops.needsTraining(),
    levelIndex,
    activeRoute: route,
    runStartTime: now,
    levelStartTime: now,
    nextDangerEventAt: now + FIRST_DANGER_EVENT_MS,
  });
  fitOut(now);
  run.missionObjective = ops.createMissionObjective(levelIndex);
  prepareWave();

  run.gameRunning = true;
  applyLevel(levelIndex, true);
  ops.updateHud();
  playBackgroundMusic();
  startEngineLoop();
  emit("runStarted");
  return true;
});

function countStart(): void {
  progress.totalRunsStarted = Math.max(0, progress.totalRunsStarted || 0) + 1;
  progress.totalSectorsLaunched = Math.max(0, progress.totalSectorsLaunched || 0) + 1;
  progress.lastSeen = Date.now();
  ops.saveProgress();
}

/** Ship and carrier whole and ready. The bonuses of the last run must be gone by now. */
function fitOut(now: number): void {
  run.playerHealth = ops.getMaxHealth();
  run.playerArmor = ops.getMaxArmor();
  run.carrierIntegrity = run.carrierMaxIntegrity = ops.getCarrierMaxIntegrity();
  run.shieldReady = Boolean(getHero().ability.shield);
  run.dashCharges = DASH_CHARGES;
  run.playerVelocity?.set(0, 0, 0);
  resetShipAbilityState(now);
}

/** The launch and start buttons: resumes the paused run, else starts one. */
export function startGameFromMenu(): void {
  if (run.gameRunning) {
    closeMenu();
    if (run.menuPauseActive) resumeMenuPausedRun();
  } else if (ops.ensurePilotName()) {
    ops.startGame(); // the menu stays until the run may really start
  } else {
    ops.renderMenus();
  }
}

exposeToConsole({ startGameFromMenu });
