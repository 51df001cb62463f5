/** Who is signed in on this page. */

import { progress } from "../../core/state/progress";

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

export const account = {
  /** Proves to the service who the pilot is; empty when signed out. Stored under its own key, never in the progress. */
  token: "",
  /** Goes up whenever the sign-in changes. Responses to requests from an older one are dropped. */
  generation: 0,
  /** A sign-in is in progress. */
  loggingIn: false,
  /** Stays true until the page has reloaded. */
  loggingOut: false,
  /** The page is about to reload, and can't start a run any more. */
  reloading: false,
  /** Id of the account whose profile this page has loaded. */
  hydratedId: "",
  /** The stored sign-in is being restored; uploads and leases wait for it. */
  restoring: null as Promise<void> | null,
  /** The run that is about to start: it waits for the lease, or for the end of a portal's ad. The lease is kept meanwhile. */
  startingRun: null as Promise<boolean> | null,
  /** The request for a lease that is in progress. */
  leaseRequest: null as Promise<boolean> | null,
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

/** Returns a function that tells whether the sign-in is still the same as now. */
export function captureSignIn(): () => boolean {
  const { generation } = account;
  return () => generation === account.generation;
}

export function emitAccountChange(): void {
  window.dispatchEvent(new Event("viriza-account-changed"));
}
