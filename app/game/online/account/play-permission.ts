/** A run only starts once this page has the play lease, and releases it at its end. */

import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import type { RunRequest } from "../../progression/run/start-run";
import { accountStatus, hideAccountLoading, showAccountLoading, updateAccountUi } from "./account-ui";
import { claimGameSession } from "./claim-lease";
import { canPlay } from "./lease";
import { account, authenticated } from "./state";

declare module "../../core/operations" {
  interface Operations {
    /** Whether a pilot is signed in. If not, the account card asks for it. */
    ensurePilotName(): boolean;
  }
}

define("ensurePilotName", () => {
  if (authenticated()) return true;
  accountStatus("Log in or create a pilot account before launching.", "error");
  return false;
});

/** After this long the loading screen shows that the game waits for the service. */
const LOADING_SCREEN_DELAY_MS = 300;

/** If another start is requested while one is waiting for the lease, that request replaces the first. */
let latestRequest: RunRequest | undefined;

async function claimWithLoadingScreen(): Promise<boolean> {
  let isLoadingShown = false;
  const timer = setTimeout(() => {
    isLoadingShown = true;
    showAccountLoading("Waiting for the online service...");
  }, LOADING_SCREEN_DELAY_MS);
  try {
    return await claimGameSession();
  } finally {
    clearTimeout(timer);
    if (isLoadingShown) hideAccountLoading();
  }
}

async function startWithLease(start: () => boolean | Promise<boolean>): Promise<boolean> {
  if ((await claimWithLoadingScreen()) && canPlay()) {
    updateAccountUi(); // clears an earlier refusal
    return start();
  }
  if (authenticated()) {
    ops.openMenu();
    ops.openMenuPage("play"); // the account card there shows the reason
  }
  return false;
}

// With a lease the run starts at once, unless a portal shows an ad first. Otherwise this returns a promise.
wrap("startGame", "account", (next) => (request) => {
  latestRequest = request;
  if (account.startingRun) return account.startingRun;
  const started = canPlay() ? next(request) : startWithLease(() => next(latestRequest));
  if (typeof started === "boolean") return started;
  account.startingRun = started.finally(() => {
    account.startingRun = null;
  });
  return account.startingRun;
});

on(
  "runEnded",
  () => {
    ops.releaseGameSession();
  },
  { order: "last" },
);
