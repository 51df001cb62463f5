/** The carrier that a squad shares. The host simulates it. The clients copy its integrity, and send their repairs to the host. */
import { activateShield, needsDome } from "../../combat/carrier/defense-kit";
import { clock } from "../../core/loop/clock";
import type { ActionEvent, CarrierEvent } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { send } from "../rooms/online-client";
import { sendToSquad } from "./shared-meteors";
import { squad } from "./squad";

/** How often the host sends the integrity, if it has changed and if it hasn't. */
const CHANGED_MS = 400;
const UNCHANGED_MS = 2500;
/** Clients ignore an older value. */
const VALID_MS = 10_000;
/** In points. The host accepts no more at a time. */
const MAX_REPAIR = 250;

const sent = { integrity: -1, at: 0 };
/** From the host. `at` is 0 before the first time. */
const received = { integrity: 0, maxIntegrity: 1, at: 0 };

/** Call it when a run starts and when the pilot leaves the room. */
export function resetCarrier(): void {
  received.at = domeTurn = 0;
}

/** The integrity in whole points. It is only sent as 0 if the carrier is lost, because that ends everybody's run. */
function carrierEvent(): CarrierEvent {
  const { carrierIntegrity, carrierMaxIntegrity } = run;
  return ["c", Math.max(Math.round(carrierIntegrity), Number(carrierIntegrity > 0)), carrierMaxIntegrity];
}

export function sendCarrier(): void {
  sendToSquad(carrierEvent());
}

/** Call it in each frame. */
export function syncCarrier(now: number): void {
  if (!ops.isFlyingWithSquad()) return;
  if (ops.isSquadClient()) {
    if (received.at > 0 && now - received.at < VALID_MS) copyFromHost();
    return;
  }
  const event = carrierEvent();
  const [, integrity] = event;
  if (now - sent.at > (integrity === sent.integrity ? UNCHANGED_MS : CHANGED_MS)) {
    Object.assign(sent, { integrity, at: now });
    sendToSquad(event);
  }
}

function copyFromHost(): void {
  run.carrierMaxIntegrity = Math.max(1, received.maxIntegrity);
  run.carrierIntegrity = received.integrity;
}

/** Returns true if the carrier is lost, so that this page's run has to end, too. */
export function receiveCarrier([, integrity, maxIntegrity]: CarrierEvent): boolean {
  const isHurt = received.at > 0 && integrity < received.integrity;
  Object.assign(received, { integrity, maxIntegrity, at: clock.now() });
  if (!ops.isSquadClient()) return false;
  copyFromHost();
  if (isHurt && needsDome() && isMyTurn()) activateShield("auto");
  return integrity <= 0;
}

/** Which pilot's dome rises at the next hit on a critical carrier. */
let domeTurn = 0;

/**
 * The host's dome rises at the first hit, and that of another client at each further one. Otherwise the squad would use up
 * all its charges at once.
 */
function isMyTurn(): boolean {
  const flying = squad.players.filter(({ ready }) => ready);
  const hostFirst = flying.sort((a, b) => Number(b.authority) - Number(a.authority));
  return hostFirst[domeTurn++ % hostFirst.length] === squad.me;
}

/** Sends the loss at once. The next regular message would be too late, because the host's run is over by then. */
export function sendLostCarrier(): void {
  if (run.carrierIntegrity <= 0 && ops.isFlyingWithSquad() && !ops.isSquadClient()) {
    send({ type: "world", ev: [carrierEvent()] });
  }
}

const isCopy = () => received.at > 0 && ops.isSquadClient();

wrap("applyCarrierDamage", "coop", (next) => (amount, message, source) => {
  return !isCopy() && next(amount, message, source);
});

/**
 * On a client, sends the repair to the host. The local repair still runs, because it may count for the pilot's goals, but
 * its points are taken back.
 */
function repairSharedCarrier<Result>(points: number, repair: () => Result): Result {
  if (!ops.isSquadClient()) return repair();
  for (let left = points; left > 0; left -= MAX_REPAIR) {
    sendToSquad(["f", "rp", Math.min(MAX_REPAIR, left), 0, 0, ""]);
  }
  const { carrierIntegrity } = run;
  const result = repair();
  if (isCopy()) run.carrierIntegrity = carrierIntegrity;
  return result;
}

wrap("repairCarrierIntegrity", "coop", (next) => (amount, announce) => {
  repairSharedCarrier(Math.min(MAX_REPAIR, amount), () => next(amount, announce));
});
wrap("mendCarrier", "coop", (next) => (points) => repairSharedCarrier(points, () => next(points)));

export function receiveRepair([, , points]: ActionEvent): void {
  if (!ops.isSquadClient()) ops.repairCarrierIntegrity(Math.min(MAX_REPAIR, points), false);
}
