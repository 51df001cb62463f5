/** Some waves carry a mission: which, when it begins, what it hears of the fight, and when it is judged. */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { random, randomOf } from "../../core/values/random";
import { roundUp } from "../../core/values/rounding";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { schedule } from "../../engine/effects/timed-effects";
import { CargoEscort } from "./cargo-escort";
import { type Mission, missionStats, tell } from "./mission";
import { drawMissionCard } from "./mission-card";
import { MISSIONS, type MissionId } from "./missions.data";
import { HoldTheLine, RammerHunt, Untouchable } from "./simple-missions";

const KINDS = { escort: CargoEscort, hold: HoldTheLine, rammers: RammerHunt, untouched: Untouchable };

const DECISION_MS = 1200;
const CARD_STAYS_MS = 3500;
const USUAL_CHANCE = 0.65;

let current: Mission | null = null;
/** The wave that was decided on last. */
let decided = "";
let lastKind: MissionId | undefined;

on("wavePrepared", () => schedule(DECISION_MS, decide));

function decide(): void {
  const wave = `${run.levelIndex}:${run.waveIndex}`;
  if (!isOpen("missions") || run.tutorialMode || wave === decided) return;
  decided = wave;
  if (run.waveIndex < WAVES_PER_LEVEL && random() < chance()) begin();
}

/** In the first sector it is always the second wave that has one. */
const chance = () => (run.levelIndex > 0 ? USUAL_CHANCE : run.waveIndex - 1);

/** Never the last kind again, but for the hunt, which comes twice as often. */
function drawKind(): MissionId {
  const kinds: MissionId[] = ["escort", "hold", "untouched"];
  // Rammers are called for one hunter, not for a squad.
  if (run.levelIndex >= 2 && !ops.isInCompany()) kinds.push("rammers", "rammers");
  const last = kinds.indexOf(lastKind as MissionId);
  if (last >= 0) kinds.splice(last, 1);
  return randomOf(kinds);
}

function begin(): void {
  end(false);
  lastKind = drawKind();
  current = new KINDS[lastKind]();
  tell("New mission", current.title, current.intro, MISSIONS[lastKind].color);
  playUiSound("module");
  drawMissionCard(current);
}

/** Closes the present mission. One that is not judged counts neither as won nor as lost. */
function end(evaluate = true): void {
  const mission = current;
  if (!mission) return;
  if (evaluate && mission.state === "active") mission.judge();
  mission.clear();
  if (evaluate) schedule(CARD_STAYS_MS, () => mission === current && forget());
  else forget();
}

function forget(): void {
  current = null;
  drawMissionCard(null);
}

// The offer of the same break is drawn by now: a mission that the break decides betters the next one.
on("breakStarted", () => end());

function closeRun(): void {
  end(false);
  decided = "";
}

on("fieldCleared", closeRun);
on("runEnded", () => {
  closeRun();
});

/** What is decided hears no more of the fight. */
const active = () => (current?.state === "active" ? current : null);

export const stepMission = () => current?.step();
on("draw", () => current?.draw());
on("hudUpdate", () => drawMissionCard(current));

wrap("detonateVirizaOnPlatform", "missions", (next) => (meteor) => {
  const isFirst = !meteor.carrierImpactResolved;
  next(meteor);
  if (isFirst && !meteor.excludeWaveProgress) active()?.onDeckStrike(meteor);
});

on("meteorDestroyed", ({ __mt: kind, carrierImpactResolved }, ending) => {
  const isRammer = kind?.id === "rammer" && kind.phase !== "charge";
  if (ending === "shot" && isRammer && !carrierImpactResolved) active()?.onRammerDown();
});

wrap("applyPlayerDamage", "missions", (next) => (amount, message, source) => {
  const before = run.damageTaken;
  const isHit = next(amount, message, source);
  if (run.damageTaken > before) active()?.onHullLoss();
  return isHit;
});

// While the hull is to stay untouched, armour stops all that it takes: its hits are fine, as the mission says.
wrap("splitHit", "missions", (next) => (amount, armor) => {
  if (!(active() instanceof Untouchable)) return next(amount, armor);
  const toArmor = Math.min(armor, roundUp(amount));
  return { armor: toArmor, hull: roundUp(Math.max(0, amount - toArmor)) };
});

const service = {
  version: "1.3.1",
  get current(): Mission | null {
    return current;
  },
  stats: missionStats,
  /** Draws a mission and starts it now. */
  begin,
  end,
  /** Starts a mission by name, at once and quietly. */
  start(id: MissionId): Mission {
    end(false);
    lastKind = undefined;
    current = new (KINDS[id] ?? Untouchable)();
    if (current instanceof RammerHunt) current.callRammer();
    drawMissionCard(current);
    return current;
  },
};

declare module "../../core/services" {
  interface Services {
    virizaMissions: typeof service;
  }
}

publish("virizaMissions", service);
