/** Starts and ends sector events, which happen at random in some waves, at most one per sector. */
import { isMeteor } from "../../combat/threats/threats";
import { speak } from "../../core/browser/speak";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { isBetweenWaves, run } from "../../core/state/run";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { random, randomOf } from "../../core/values/random";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { effectTime, schedule } from "../../engine/effects/timed-effects";
import { payEventCoins } from "./event-coins";
import { showEvent } from "./event-looks";
import { eventState, isEventOn } from "./event-state";
import { EVENTS, type EventId } from "./events.data";
import { SupplyPod } from "./supply-pod";

const CHANCE = 0.28;
const FIRST_SECTOR = Math.min(...EVENTS.map(({ firstSector }) => firstSector));
/** This long after a wave has started, it is decided at random whether it gets an event. */
const ROLL_DELAY_MS = 600;
/** Time from that decision to the event. */
const START_DELAY_MS = 3500;
const TIP_MS = 4500;

on("wavePrepared", () => schedule(ROLL_DELAY_MS, rollEvent));

function rollEvent(): void {
  const sector = run.levelIndex + 1;
  const wave = `${run.levelIndex}:${run.waveIndex}`;
  if (wave === eventState.lastWave) return;
  eventState.lastWave = wave;
  if (run.tutorialMode || sector < FIRST_SECTOR || eventState.sectorUsed === sector) return;
  if (run.waveIndex >= WAVES_PER_LEVEL) return; // the boss wave
  if (services.virizaDaily?.run.active || random() > CHANCE) return;
  eventState.sectorUsed = sector;
  schedule(START_DELAY_MS, () => {
    const meteorSector = ops.getMeteorSector().levelIndex + 1;
    const possible = EVENTS.filter(({ firstSector, squad }) =>
      squad === "everyone" ? sector >= firstSector : !ops.isSquadClient() && meteorSector >= firstSector,
    );
    if (!isBetweenWaves() && possible.length > 0) start(randomOf(possible).id);
  });
}

/** Starts an event and ends the current one, if any. False if no run is on. */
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

/** Ends the event. The supply pod only pays if the time has run out (`result` is "time"). */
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
  payEventCoins(40 + 8 * (run.levelIndex + 1), pod.pointAt(1));
  notify(`Supply pod secured: +${repair} hull and bonus coins.`, "gain", 3500);
  emitEnergyRing(pod.pointAt(1), 0x62e6ae, 0.6, 0.06);
  ops.renderMenus(); // the menu may be open and shows the coins
}

function notify(text: string, kind: string, ms: number): void {
  speak(text, ms);
  ops.showMegaToast(text, kind, { ms });
}

on("runStep", () => {
  if (eventState.id && runNow() >= eventState.until) stop("time");
});

function reset(): void {
  stop();
  eventState.lastWave = "";
}

on("fieldCleared", reset);
on("runEnded", reset);

// An outer layer, so that the pod is hit even if a shield protects the carrier.
wrap("applyCarrierDamage", "events", (next) => (amount, message, source) => {
  if (isMeteor(source) && eventState.pod?.takeImpact(source.mesh.position)) {
    notify("The supply pod was destroyed.", "error", 3000);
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
