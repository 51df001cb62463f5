/** Decides which waves have a mission, starts and ends it, and passes it the events of the fight. */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { roundUp } from "../../core/values/math";
import { random, randomOf } from "../../core/values/random";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { schedule } from "../../engine/effects/timed-effects";
import { CargoEscort } from "./cargo-escort";
import { type Mission, missionStats, showMissionBanner } from "./mission";
import { drawMissionCard } from "./mission-card";
import { MISSIONS, type MissionId } from "./missions.data";
import { HoldTheLine, RammerHunt, Untouchable } from "./simple-missions";

const KINDS = {
  escort: CargoEscort,
  hold: HoldTheLine,
  rammers: RammerHunt,
  untouched: Untouchable,
} satisfies Record<MissionId, new () => Mission>;

/** Time from the start of a wave to its mission. */
const START_DELAY_MS = 1200;
/** The card stays visible for this long after the wave, with the result. */
const RESULT_MS = 3500;
const CHANCE = 0.65;

let current: Mission | null = null;
/** The last wave for which a mission was rolled. */
let rolledWave = "";
let lastKind: MissionId | undefined;

on("wavePrepared", () => schedule(START_DELAY_MS, rollMission));

function rollMission(): void {
  const wave = `${run.levelIndex}:${run.waveIndex}`;
  if (!isUnlocked("missions") || run.tutorialMode || wave === rolledWave) return;
  rolledWave = wave;
  if (run.waveIndex < WAVES_PER_LEVEL && random() < chance()) begin();
}

/** In the first sector, the second wave always has a mission, and the first one never. */
const chance = () => (run.levelIndex > 0 ? CHANCE : run.waveIndex - 1);

/** Picks a mission, but not the last one again. Rammer Hunt counts twice, so it may follow itself. */
function pickKind(): MissionId {
  const kinds: MissionId[] = ["escort", "hold", "untouched"];
  // Not in a squad, whose other pilots would get the extra rammers too.
  if (run.levelIndex >= 2 && !ops.isFlyingWithSquad()) kinds.push("rammers", "rammers");
  const last = kinds.indexOf(lastKind as MissionId);
  if (last >= 0) kinds.splice(last, 1);
  return randomOf(kinds);
}

function begin(): void {
  end(false);
  lastKind = pickKind();
  current = new KINDS[lastKind]();
  showMissionBanner("New mission", current.title, current.intro, MISSIONS[lastKind].color);
  playUiSound("module");
  drawMissionCard(current);
}

/** Ends the current mission. Without `evaluate`, an undecided one counts neither as won nor as lost. */
function end(evaluate = true): void {
  const mission = current;
  if (!mission) return;
  if (evaluate && mission.state === "active") mission.onWaveEnd();
  mission.clear();
  if (evaluate) schedule(RESULT_MS, () => mission === current && removeMission());
  else removeMission();
}

function removeMission(): void {
  current = null;
  drawMissionCard(null);
}

// Last, so that the perk offer of the same break is already rolled: winning a mission improves the next one.
on("breakStarted", () => end(), { order: "last" });

function reset(): void {
  end(false);
  rolledWave = "";
}

on("fieldCleared", reset);
on("runEnded", reset);

/** The current mission, if it is still undecided. Only then does it get events. */
const active = () => (current?.state === "active" ? current : null);

export const stepMission = () => current?.step();
on("draw", () => current?.draw());
on("hudUpdate", () => drawMissionCard(current));

wrap("detonateVirizaOnPlatform", "missions", (next) => (meteor) => {
  const isFirst = !meteor.carrierImpactResolved;
  next(meteor);
  if (isFirst && !meteor.excludeWaveProgress) active()?.onDeckHit(meteor);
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

// A hit normally goes to both armour and hull. During Untouchable, armour absorbs as much of it as it can, because the
// mission's text promises that hits on the armour are fine.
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
  /** Starts a random mission. */
  begin,
  end,
  /** Starts this mission without a banner. */
  start(id: MissionId): Mission {
    end(false);
    lastKind = undefined;
    current = new (KINDS[id] ?? Untouchable)();
    if (current instanceof RammerHunt) current.spawnRammerIfNeeded();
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
