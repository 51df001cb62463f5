/** Keeps the lease that this page holds, and gives it back. */
import { askService, INVALID_ANSWER } from "../../core/browser/ask-service";
import { PAGE_ID } from "../../core/browser/page-id";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { account, lease } from "./state";

declare module "../../core/operations" {
  interface Operations {
    /** Gives the right to fly back, so that another device can have it. */
    releaseGameSession(): Promise<void>;
  }
}

const TICK_MS = 1000;
/** The service says with each lease how long it is (`service/service.ts`); this holds where an answer does not. */
const LEASE_MS = 45_000;
const SHORTEST_LEASE_MS = 15_000;

let timer = 0;
let renewStep: (() => void) | null = null;

export interface LeaseAnswer {
  leaseToken: string;
  leaseMs?: number;
}

function leaseLength(answer: LeaseAnswer): number {
  return Math.max(SHORTEST_LEASE_MS, Number(answer.leaseMs) || LEASE_MS);
}

/** Runs one step of the lease's renewal; nothing without a lease. */
export function tickLease(): void {
  renewStep?.();
}

/** Holds a lease from now on; `renew` runs every second as long as a run begins or goes on. */
export function holdLease(answer: LeaseAnswer, renew: () => void): void {
  clearInterval(timer);
  renewStep = renew;
  const lengthMs = leaseLength(answer);
  Object.assign(lease, {
    token: answer.leaseToken,
    accountToken: account.token,
    lengthMs,
    expiresAt: Date.now() + lengthMs,
  });
  timer = window.setInterval(() => {
    if (run.gameRunning || account.isStarting) renew();
    else ops.releaseGameSession();
  }, TICK_MS);
}

/** One request about a lease; it names this page. */
export function askSession<Answer>(
  act: "claim" | "heartbeat" | "release",
  leaseToken?: string,
  token = account.token,
): Promise<Answer> {
  if (!token) return Promise.reject(new Error("Log in to your pilot account before playing."));
  return askService<Answer>(`/api/session/${act}`, {
    method: "POST",
    token,
    body: { sessionId: PAGE_ID, leaseToken },
    keepalive: act === "release",
  });
}

export async function askForLease(): Promise<LeaseAnswer> {
  const answer = await askSession<LeaseAnswer | null>("claim");
  if (!answer?.leaseToken) throw new Error(INVALID_ANSWER);
  return answer;
}

/**
 * The page goes away: the pilot may fly elsewhere. Here the lease counts on, and needs no renewal: a page that closes
 * draws a few more frames, which must not end the sign-in, and one that is kept for Back and Forward comes back.
 */
export function lendLease(): void {
  const { token, accountToken, lengthMs } = lease;
  if (!token) return;
  lease.expiresAt = Date.now() + lengthMs;
  askSession("release", token, accountToken).catch(() => {});
}

/** The page is back, however long it was away: its run goes on while the next renewal claims the right again. */
export function takeLeaseBack(): void {
  lease.expiresAt = Date.now();
}

define("releaseGameSession", async () => {
  clearInterval(timer);
  renewStep = null;
  const { token, accountToken } = lease;
  Object.assign(lease, { token: "", accountToken: "", expiresAt: 0 });
  if (token && accountToken) await askSession("release", token, accountToken).catch(() => {});
});
