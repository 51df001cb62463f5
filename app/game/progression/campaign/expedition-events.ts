/** The decision at each checkpoint: an event that the pilot may accept, and its effect. */

import { isLastSectorCleared } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, before, ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import { carrierIntegrityRatio, run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { dayId } from "../../core/values/calendar";
import { EVENTS, type ExpeditionEvent } from "./expedition.data";
import { expedition } from "./expedition-record";

let event: ExpeditionEvent | null = null;
let isDecided = false;
/** How many more modules than usual the next checkpoint offers. */
let extraRolls = 0;

/** The event of the last checkpoint; null before the first one. */
export function checkpointEvent(): ExpeditionEvent | null {
  return event;
}

/** Picks a checkpoint's event. The same day, wave and number of chosen modules always give the same one. */
export function eventFor(seed: string, levelIndex: number, waveIndex: number, modules: number): ExpeditionEvent {
  const text = [seed, levelIndex, waveIndex, modules].join(":");
  const sum = [...text].reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return EVENTS[sum % EVENTS.length] as ExpeditionEvent;
}

before("showRewardPause", "expedition-events", () => {
  const modules = services.virizaSectorExpeditionV45?.().modules.length ?? 0;
  // Daily and endless runs are the same for every pilot.
  const seed = run.mode ? dayId() : expedition().dailySeed;
  event = isLastSectorCleared() ? null : eventFor(seed, run.levelIndex, run.waveIndex, modules);
  // In a squad, one pilot may not sacrifice the shared carrier. An undamaged carrier needs no repair.
  if (event?.id === "sacrifice" && ops.isFlyingWithSquad()) event = EVENTS[0] as ExpeditionEvent;
  if (event?.id === "repair" && carrierIntegrityRatio() >= 1) event = EVENTS[1] as ExpeditionEvent;
  isDecided = false;
});

wrap("getRewardGroups", "expedition-events", (next) => () => {
  const groups = next();
  if (!event || !isUnlocked("checkpoint")) return groups;
  const choice = {
    id: event.id,
    name: isDecided ? "Decision selected" : event.decision,
    description: event.text,
    selected: isDecided,
    choose: () => {
      isDecided = true;
    },
  };
  return [...groups, { id: "expedition", heading: event.name, choices: [choice] }];
});

wrap("pickRunModuleChoices", "expedition-events", (next) => (count = 3) => {
  const rolls = count + extraRolls;
  extraRolls = 0;
  return next(rolls);
});

after("claimSelectedRewardChoices", "expedition-events", () => {
  if (!event || !isDecided) return;
  isDecided = false;
  effects[event.id]();
  ops.saveProgress();
});

const effects: Readonly<Record<ExpeditionEvent["id"], () => void>> = {
  repair: () => ops.repairCarrierIntegrity(180, false),
  protect: () => {
    escort.key = nextWaveKey();
  },
  reroute: () => {
    run.activeRoute = CAMPAIGN_ROUTES.find(({ id }) => id === "elite") ?? run.activeRoute;
    extraRolls = 1;
  },
  sacrifice: () => {
    earnCoins(140);
    run.carrierIntegrity = Math.max(0, run.carrierIntegrity - 90);
  },
};

/** Escort Protocol: in one wave, score and medal progress grow by 25 % more. */
const escort = {
  /** Key of that wave. */
  key: "",
  /** `run.xpScore` when it was last counted. */
  countedXp: 0,
  /** Medal progress earned on top of `run.xpScore`. */
  bonus: 0,
};
const ESCORT_SHARE = 0.25;

const waveKey = (levelIndex = run.levelIndex, waveIndex = run.waveIndex) => `${levelIndex}:${waveIndex}`;
const nextWaveKey = () =>
  run.levelPauseUntil ? waveKey(run.levelIndex + 1, 1) : waveKey(run.levelIndex, run.waveIndex + 1);
const isEscorting = () => escort.key === waveKey();

/** Adds the bonus for the medal progress made since the last call. Called when a wave starts and when it is cleared. */
function countEscort(): void {
  if (isEscorting()) escort.bonus += ESCORT_SHARE * (run.xpScore - escort.countedXp);
  escort.countedXp = run.xpScore;
}

wrap("addRunScore", "expedition-events", (next) => (points) => {
  return next(isEscorting() ? points * (1 + ESCORT_SHARE) : points);
});
on("waveCleared", countEscort);
on("breakEnded", countEscort);

on("runStarting", () => {
  event = null;
  extraRolls = 0;
  Object.assign(escort, { key: "", countedXp: 0, bonus: 0 });
});

/** The run's experience for the medals, escort bonus included. */
export function medalProgress(): number {
  countEscort();
  return run.xpScore + escort.bonus;
}
