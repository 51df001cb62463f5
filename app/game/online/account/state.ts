/** Who is signed in on this page, and whether they may fly. */

import { isPlaying } from "../../core/loop/run-clock";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The account has no password yet. */
    accountGuest?: boolean;
  }
}

export interface AccountUser {
  id: string;
  username: string;
  guest?: boolean;
}

/** After the lease has run out, time for a page that stood still to renew it. */
const LEASE_GRACE_MS = 90_000;

/** Share of a lease's length that a waiting run always has left. */
const WAITING_SHARE = 0.3;

export const account = {
  /** The signed-in account's token, empty when signed out. It lives here and under its own key, never in the record. */
  token: "",
  /** Raised whenever the sign-in changes: an answer to an older one is dropped. */
  generation: 0,
  /** A sign-in is under way. */
  loggingIn: false,
  /** Stays true until the page has reloaded. */
  loggingOut: false,
  /** Id of the account whose profile this page has loaded. */
  hydratedId: "",
  /** The stored sign-in is being restored; uploads and leases wait for it. */
  restoring: null as Promise<void> | null,
  /** A run is about to begin: a portal may show something first, and the lease waits for it. */
  isStarting: false,
  /** The lease is being claimed. */
  claim: null as Promise<boolean> | null,
};

/** The right to fly, as the service granted it to this page. */
export const lease = {
  token: "",
  /** The account token that it was granted for. */
  accountToken: "",
  /** Milliseconds since the epoch. */
  expiresAt: 0,
  lengthMs: 0,
};

export function authenticated(): boolean {
  return (
    !account.loggingIn &&
    !account.loggingOut &&
    account.token !== "" &&
    progress.accountId !== "" &&
    account.hydratedId === progress.accountId
  );
}

/** The run waits for its pilot: in the menu or at a checkpoint. */
export function isRunWaiting(): boolean {
  return run.gameRunning && !isPlaying();
}

/** Whether this page may fly now. */
export function canPlay(): boolean {
  if (!authenticated() || !lease.token || lease.accountToken !== account.token) return false;
  const now = Date.now();
  // A waiting run is not lost while the pilot or the service is away: there is time to renew once it goes on.
  if (isRunWaiting()) lease.expiresAt = Math.max(lease.expiresAt, now + WAITING_SHARE * lease.lengthMs);
  return now < lease.expiresAt + LEASE_GRACE_MS;
}

/** Gives a check whether the sign-in is still the one of this moment. */
export function sameSignIn(): () => boolean {
  const { generation } = account;
  return () => generation === account.generation;
}

export function announceAccountChange(): void {
  window.dispatchEvent(new Event("viriza-account-changed"));
}
