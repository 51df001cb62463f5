/** Starts a run: clears the field, picks sector and route, and resets the ship, the carrier and the run's state. */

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

/** Options of a start. They are always passed to `startGame` itself and never stored for a later start. */
export interface RunRequest {
  /** The sector to start in, counted from 1. Without it, the campaign continues where it stopped. */
  sector?: number;
  mode?: RunState["mode"];
  /** If this start cancels a sector in progress, the pilot loses the coins earned in it. */
  forfeitsSectorCoins?: boolean;
}

/** Where a run starts. */
interface RunStart {
  /** Counted from 0. */
  levelIndex: number;
  route: CampaignRoute;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * Starts a new run; false if it may not start. The account's layer is the outermost: it checks the play lease
     * before anything has changed, and returns a promise if it has to ask the service. Layers further in only run for
     * starts that happen, and must pass the request on.
     */
    startGame(request?: RunRequest): boolean | Promise<boolean>;
    /** Where a run starts. Layers override it; the outermost wins. */
    getRunStart(request?: RunRequest): RunStart;
    /** The route of a run that starts in this sector, counted from 0. The campaign map's preview uses it too. */
    getStartRoute(levelIndex: number): CampaignRoute;
    /** Whether a run that starts now is the pilot's training. */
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
  if (run.gameRunning) recordLocalScore(); // this start ends another run, whose result still counts
  emit("runStarting");
  recordRunStart();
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
  resetShipAndCarrier(now);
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

function recordRunStart(): void {
  progress.totalRunsStarted = Math.max(0, progress.totalRunsStarted || 0) + 1;
  progress.totalSectorsLaunched = Math.max(0, progress.totalSectorsLaunched || 0) + 1;
  progress.lastSeen = Date.now();
  ops.saveProgress();
}

/** Must come after the last run's bonuses are cleared, because the maximum values depend on them. */
function resetShipAndCarrier(now: number): void {
  run.playerHealth = ops.getMaxHealth();
  run.playerArmor = ops.getMaxArmor();
  run.carrierIntegrity = run.carrierMaxIntegrity = ops.getCarrierMaxIntegrity();
  run.shieldReady = Boolean(getHero().ability.shield);
  run.dashCharges = DASH_CHARGES;
  run.playerVelocity?.set(0, 0, 0);
  resetShipAbilityState(now);
}

/** The launch and start buttons: resumes a paused run, or starts a new one. */
export function startGameFromMenu(): void {
  if (run.gameRunning) {
    closeMenu();
    if (run.menuPauseActive) resumeMenuPausedRun();
  } else if (ops.ensurePilotName()) {
    ops.startGame(); // the menu stays open until the run has really started
  } else {
    ops.renderMenus();
  }
}

exposeToConsole({ startGameFromMenu });
