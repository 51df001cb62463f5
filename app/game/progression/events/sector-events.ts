/** An event comes over some waves, at most one in a sector: when it begins, how it ends, and what it pays. */
import { isMeteor } from "../../combat/threats/threats";
import { speak } from "../../core/browser/spoken";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { isBreak, run } from "../../core/state/run";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { random, randomOf } from "../../core/values/random";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { effectTime, schedule } from "../../engine/effects/timed-effects";
import { payCoins } from "./event-coins";
import { showEvent } from "./event-looks";
import { eventState, isEventOn } from "./event-state";
import { EVENTS, type EventId } from "./events.data";
import { SupplyPod } from "./supply-pod";

const CHANCE = 0.28;
/** From a wave's start to the question whether one comes, and from there to its beginning, in ms. */
const ASKED_AFTER = 600;
const BEGINS_AFTER = 3500;
const TIP_MS = 4500;

on("wavePrepared", () => schedule(ASKED_AFTER, ask));

function ask(): void {
  const sector = run.levelIndex + 1;
  const wave = `${run.levelIndex}:${run.waveIndex}`;
  if (wave === eventState.lastWave) return;
  eventState.lastWave = wave;
  if (run.tutorialMode || sector < 2 || run.waveIndex >= WAVES_PER_LEVEL || eventState.sectorUsed === sector) return;
  if (services.virizaDaily?.run.active || random() > CHANCE) return;
  eventState.sectorUsed = sector;
  schedule(BEGINS_AFTER, () => {
    // What changes the meteors comes from whoever makes them.
    const open = EVENTS.filter(({ id }) => (id === "supply" ? sector >= 3 : !ops.isSquadClient()));
    if (!isBreak() && open.length > 0) start(randomOf(open).id);
  });
}

/** Starts an event now, in place of the one that is on; false without a run. */
function start(id: EventId, forced = false): boolean {
  const event = EVENTS.find((row) => row.id === id);
  if (!event || !run.gameRunning) return false;
  stop();
  const { duration: total, name, tip, color } = event;
  Object.assign(eventState, { id, forced, total, until: runNow() + total });
  if (id === "supply") eventState.pod = new SupplyPod();
  showEvent(event);
  speak(tip, TIP_MS);
  ops.showBanner({
    id: "eventBanner",
    about: "mission",
    kicker: "Sector event",
    title: name,
    text: tip,
    color,
    ms: TIP_MS,
  });
  playLevelUpSound(1);
  services.virizaLive?.count("events");
  return true;
}

/** Ends the event. Only one that has had its time pays for the pod. */
function stop(result = ""): void {
  if (!eventState.id) return;
  const { pod } = eventState;
  Object.assign(eventState, { id: "", until: 0, pod: null });
  showEvent(null);
  if (pod && result === "time" && pod.hp > 0) payForPod(pod);
}

function payForPod(pod: SupplyPod): void {
  const repair = Math.round(0.3 * ops.getMaxHealth());
  run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth + repair);
  payCoins(40 + 8 * (run.levelIndex + 1), pod.over(1));
  tell(`Supply pod secured: +${repair} hull and bonus coins.`, "gain", 3500);
  emitEnergyRing(pod.over(1), 0x62e6ae, 0.6, 0.06);
  ops.renderMenus(); // it also pays behind an open one
}

function tell(text: string, kind: string, ms: number): void {
  speak(text, ms);
  ops.showMegaToast(text, kind, { ms });
}

// Also at a checkpoint, where an event goes on.
on("runStep", () => {
  if (eventState.id && runNow() >= eventState.until) stop("time");
});

function closeRun(): void {
  stop();
  eventState.lastWave = "";
}

on("fieldCleared", closeRun);
on("runEnded", () => {
  closeRun();
});

// Whatever shields the carrier, the pod stands outside of it.
wrap("applyCarrierDamage", "events", (next) => (amount, message, source) => {
  if (isMeteor(source) && eventState.pod?.isLostTo(source.mesh.position)) {
    tell("The supply pod was destroyed.", "error", 3000);
    stop("lost");
  }
  return next(amount, message, source);
});

on("draw", () => eventState.pod?.draw(effectTime()));

declare module "../../core/services" {
  interface Services {
    virizaEvents: {
      version: string;
      events: typeof EVENTS;
      start: typeof start;
      stop: typeof stop;
      state: typeof eventState;
      active(id: EventId): boolean;
    };
  }
}

publish("virizaEvents", { version: "1.3.1", events: EVENTS, start, stop, state: eventState, active: isEventOn });
