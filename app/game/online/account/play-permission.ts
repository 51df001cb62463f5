/** A run starts only with the lease in hand, and gives it back at its end. */

import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import type { RunRequest } from "../../progression/run/start-run";
import { claimGameSession } from "./claim-lease";
import { account, authenticated, canPlay } from "./state";
import { accountStatus, hideAccountLoading, showAccountLoading, updateAccountUi } from "./view";

declare module "../../core/operations" {
  interface Operations {
    /** Whether a pilot is signed in; asks for it if not. */
    ensurePilotName(): boolean;
  }
}

define("ensurePilotName", () => {
  if (authenticated()) return true;
  accountStatus("Log in or create a pilot account before launching.", "error");
  return false;
});

/** A slower answer of the service is waited for in sight, in ms. */
const UNSEEN_MS = 300;

/** The start that waits for the lease, and what it is to be: the last wish counts. */
let waiting: Promise<boolean> | null = null;
let wish: RunRequest | undefined;

async function claimInSight(): Promise<boolean> {
  let isSeen = false;
  const timer = setTimeout(() => {
    isSeen = true;
    showAccountLoading("Waiting for the online service...");
  }, UNSEEN_MS);
  try {
    return await claimGameSession();
  } finally {
    clearTimeout(timer);
    if (isSeen) hideAccountLoading();
  }
}

async function startWithLease(start: () => boolean | Promise<boolean>): Promise<boolean> {
  if ((await claimInSight()) && canPlay()) {
    updateAccountUi(); // an earlier refusal no longer holds
    account.isStarting = true;
    try {
      return await start();
    } finally {
      account.isStarting = false;
    }
  }
  if (authenticated()) {
    ops.openMenu();
    ops.openMenuPage("play"); // there stands the reason
  }
  return false;
}

// With a lease in hand the start is immediate; otherwise the answer comes when the service has spoken.
wrap("startGame", "account", (next) => (request) => {
  if (canPlay()) return next(request);
  wish = request;
  waiting ??= startWithLease(() => next(wish)).finally(() => {
    waiting = null;
  });
  return waiting;
});

on("runEnded", () => {
  ops.releaseGameSession();
});
