/**
 * The play lease: the service lets only one page at a time fly with an account. This file holds the lease that this page
 * was granted, decides whether it still counts, and gives it back. `claim-lease.ts` requests and renews it.
 */

import { askService, INVALID_ANSWER } from "../../core/browser/ask-service";
import { PAGE_ID } from "../../core/browser/page-id";
import { safeStorageSet } from "../../core/browser/storage";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { account, authenticated } from "./state";

declare module "../../core/operations" {
  interface Operations {
    /** Gives the lease back, so that the pilot can fly on another device. */
    releaseGameSession(): Promise<void>;
  }
}

const TICK_MS = 1000;
/** For a response that doesn't say how long its lease is. */
const DEFAULT_LEASE_MS = 45_000;
const MIN_LEASE_MS = 15_000;
/** A page that was frozen has this long after the lease's end to renew it. */
const LEASE_GRACE_MS = 90_000;
/** A paused run always has this share of the lease's length left. */
const PAUSED_SHARE = 0.3;
/** The id of the page that has started the last run in this browser. */
const FLYING_PAGE_KEY = "kalvionFlyingPage";

export const lease = {
  token: "",
  /** The account token that it was granted for. */
  accountToken: "",
  /** Milliseconds since the epoch. */
  expiresAt: 0,
  lengthMs: 0,
};

export interface LeaseResponse {
  leaseToken: string;
  leaseMs?: number;
}

let timer = 0;
let renewIfDue: (() => void) | null = null;

/** A run is on, but the menu or a checkpoint is open. */
export function isRunPaused(): boolean {
  return run.gameRunning && !isPlaying();
}

/** Whether this page may fly now. A paused run never loses its lease: `extendPausedLease` leaves time to renew it. */
export function canPlay(): boolean {
  if (!authenticated() || !lease.token || lease.accountToken !== account.token) return false;
  return isRunPaused() || Date.now() < lease.expiresAt + LEASE_GRACE_MS;
}

function extendPausedLease(): void {
  if (!isRunPaused()) return;
  lease.expiresAt = Math.max(lease.expiresAt, Date.now() + PAUSED_SHARE * lease.lengthMs);
}

// After the computer has slept, the key that resumes the run may come before the next tick.
on("menuClosed", extendPausedLease);

/** Extends or renews the lease if that is due. Does nothing without one. */
export function tickLease(): void {
  if (!renewIfDue) return;
  extendPausedLease();
  renewIfDue();
}

/** Stores a new lease. `renew` is called every second while a run starts or goes on; after that the lease is released. */
export function holdLease({ leaseToken, leaseMs }: LeaseResponse, renew: () => void): void {
  clearInterval(timer);
  renewIfDue = renew;
  const lengthMs = Math.max(MIN_LEASE_MS, Number(leaseMs) || DEFAULT_LEASE_MS);
  Object.assign(lease, {
    token: leaseToken,
    accountToken: account.token,
    lengthMs,
    expiresAt: Date.now() + lengthMs,
  });
  timer = window.setInterval(() => {
    if (run.gameRunning || account.startingRun) tickLease();
    else ops.releaseGameSession();
  }, TICK_MS);
}

/** Sends a request about this page's lease. */
export function requestSession<Response>(
  action: "claim" | "heartbeat" | "release",
  fields: { leaseToken?: string; takeOver?: boolean },
  token = account.token,
): Promise<Response> {
  if (!token) return Promise.reject(new Error("Log in to your pilot account before playing."));
  return askService<Response>(`/api/session/${action}`, {
    method: "POST",
    token,
    body: { sessionId: PAGE_ID, ...fields },
    keepalive: action === "release",
  });
}

/** With `takeOver`, the service grants it even while another page flies. That page's run then ends. */
export async function requestNewLease(takeOver = false): Promise<LeaseResponse> {
  const response = await requestSession<LeaseResponse | null>("claim", { takeOver });
  if (!response?.leaseToken) throw new Error(INVALID_ANSWER);
  return response;
}

/**
 * When the page is hidden or closed: releases the lease on the service, so that the pilot can fly elsewhere, but keeps it
 * here. A closing page still draws a few frames, which must not sign the pilot out, and the browser may bring the page back.
 */
export function suspendLease(): void {
  const { token, accountToken, lengthMs } = lease;
  if (!token) return;
  lease.expiresAt = Date.now() + lengthMs;
  requestSession("release", { leaseToken: token }, accountToken).catch(() => {});
}

/** Another page may have the lease now. The next tick finds out: it renews the lease or claims it again. */
export function checkLease(): void {
  lease.expiresAt = Date.now() + PAUSED_SHARE * lease.lengthMs;
}

/** Lets the other tabs of this browser check their leases at once, because this one has just taken theirs. */
export function tellOtherTabs(): void {
  safeStorageSet(FLYING_PAGE_KEY, PAGE_ID);
}

export function followLaunchElsewhere({ key }: StorageEvent): void {
  if (key !== FLYING_PAGE_KEY) return;
  checkLease();
  tickLease(); // browsers slow down the timers of hidden tabs
}

define("releaseGameSession", async () => {
  clearInterval(timer);
  renewIfDue = null;
  const { token, accountToken } = lease;
  Object.assign(lease, { token: "", accountToken: "", expiresAt: 0 });
  if (token && accountToken) await requestSession("release", { leaseToken: token }, accountToken).catch(() => {});
});
