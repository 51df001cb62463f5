/** What may be decided at a checkpoint: one thing each time, and what follows from it. */

import { isLastFightOver } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, before, ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import { carrierShare, run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { dayId } from "../../core/values/calendar";
import { EVENTS, type ExpeditionEvent } from "./expedition.data";
import { expedition } from "./expedition-record";

let event: ExpeditionEvent | null = null;
let isDecided = false;
/** Further modules in the next choice of them. */
let extraRolls = 0;

/** What the present checkpoint asks; null before the first one. */
export function chosenEvent(): ExpeditionEvent | null {
  return event;
}

/** The event of a checkpoint: the same day, place and number of chosen modules bring the same one. */
export function eventFor(seed: string, levelIndex: number, waveIndex: number, modules: number): ExpeditionEvent {
  const text = [seed, levelIndex, waveIndex, modules].join(":");
  const sum = [...text].reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return EVENTS[sum % EVENTS.length] as ExpeditionEvent;
}

before("showRewardPause", "expedition-events", () => {
  const modules = services.virizaSectorExpeditionV45?.().modules.length ?? 0;
  // In a daily or endless run it is the same for every pilot.
  const seed = run.mode ? dayId() : expedition().dailySeed;
  event = isLastFightOver() ? null : eventFor(seed, run.levelIndex, run.waveIndex, modules);
  // What others fly for is not one pilot's to give, and a whole carrier has nothing to repair: the next one takes its turn.
  if (event?.id === "sacrifice" && ops.isInCompany()) event = EVENTS[0] as ExpeditionEvent;
  if (event?.id === "repair" && carrierShare() >= 1) event = EVENTS[1] as ExpeditionEvent;
  isDecided = false;
});

wrap("getRewardGroups", "expedition-events", (next) => () => {
  const groups = next();
  if (!event || !isOpen("checkpoint")) return groups;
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

/** The wave in which score and medals grow faster, and what its experience adds to the medals. */
const escort = { key: "", from: 0, bonus: 0 };
const ESCORT_SHARE = 0.25;

const waveKey = (levelIndex = run.levelIndex, waveIndex = run.waveIndex) => `${levelIndex}:${waveIndex}`;
const nextWaveKey = () =>
  run.levelPauseUntil ? waveKey(run.levelIndex + 1, 1) : waveKey(run.levelIndex, run.waveIndex + 1);
const isEscorting = () => escort.key === waveKey();

/** Counts what the escorted wave has brought for the medals since the last time. */
function countEscort(): void {
  if (isEscorting()) escort.bonus += ESCORT_SHARE * (run.xpScore - escort.from);
  escort.from = run.xpScore;
}

wrap("addRunScore", "expedition-events", (next) => (points) => {
  return next(isEscorting() ? points * (1 + ESCORT_SHARE) : points);
});
on("waveCleared", countEscort);
on("breakEnded", countEscort);

on("runStarting", () => {
  event = null;
  extraRolls = 0;
  Object.assign(escort, { key: "", from: 0, bonus: 0 });
});

/** The run's experience as the medals count it. */
export function medalProgress(): number {
  countEscort();
  return run.xpScore + escort.bonus;
}
