/**
 * The carrier that a squad shares. The page that makes the meteors keeps its account and tells of it; the others show
 * what they are told, and send on what their pilots repair.
 */
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { send } from "../rooms/online-client";
import { tellSquad } from "./shared-sky";
import type { ActTold, CarrierTold } from "./world-events";

/** A changed value is told after the first time at the earliest, an unchanged one after the second, in ms. */
const CHANGED_MS = 400;
const UNCHANGED_MS = 2500;
/** An older report says nothing any more. */
const FRESH_MS = 10_000;
/** Points in one request. */
const MOST_REPAIR = 250;

const told = { integrity: -1, at: 0 };
const heard = { integrity: 0, most: 1, at: 0 };

/** A new run, or another room: what was heard of the carrier is of no use. */
export function forgetCarrier(): void {
  heard.at = 0;
}

/** In whole points; 0 would end everybody's run, so the last splinter counts as one. */
function present(): CarrierTold {
  const { carrierIntegrity: left, carrierMaxIntegrity: most } = run;
  return ["c", Math.max(Math.round(left), Number(left > 0)), most];
}

/** One drawn frame. */
export function syncCarrier(now: number): void {
  if (!ops.isInCompany()) return;
  if (ops.isSquadClient()) {
    if (heard.at > 0 && now - heard.at < FRESH_MS) mirror();
    return;
  }
  const report = present();
  const wait = report[1] === told.integrity ? UNCHANGED_MS : CHANGED_MS;
  if (now - told.at > wait) {
    Object.assign(told, { integrity: report[1], at: now });
    tellSquad(report);
  }
}

function mirror(): void {
  run.carrierMaxIntegrity = Math.max(1, heard.most);
  run.carrierIntegrity = heard.integrity;
}

/** Answers whether this page's run is over with it: whoever has told of the loss keeps no account any more. */
export function hearCarrier([, integrity, most]: CarrierTold): boolean {
  Object.assign(heard, { integrity, most, at: clock.now() });
  if (!ops.isSquadClient()) return false;
  mirror();
  return integrity <= 0;
}

/** The run of this page ends with the carrier: that can't wait for the next report, which would be none of a run. */
export function tellLostCarrier(): void {
  if (run.carrierIntegrity <= 0 && ops.isInCompany() && !ops.isSquadClient()) send({ type: "world", ev: [present()] });
}

const isMirrored = () => heard.at > 0 && ops.isSquadClient();

wrap("applyCarrierDamage", "coop", (next) => (amount, message, source) => {
  return !isMirrored() && next(amount, message, source);
});

/** What a guest gives the carrier is asked for where its account is kept. Here it only counts as the pilot's deed. */
function asGuest<Result>(points: number, repair: () => Result): Result {
  if (!ops.isSquadClient()) return repair();
  for (let left = points; left > 0; left -= MOST_REPAIR) {
    tellSquad(["f", "rp", Math.min(MOST_REPAIR, left), 0, 0, ""]);
  }
  const before = run.carrierIntegrity;
  const result = repair();
  if (isMirrored()) run.carrierIntegrity = before;
  return result;
}

wrap("repairCarrierIntegrity", "coop", (next) => (amount, announce) => {
  asGuest(Math.min(MOST_REPAIR, amount), () => next(amount, announce));
});
wrap("mendCarrier", "coop", (next) => (points) => asGuest(points, () => next(points)));

export function hearRepair([, , points]: ActTold): void {
  if (!ops.isSquadClient()) ops.repairCarrierIntegrity(Math.min(MOST_REPAIR, points), false);
}
