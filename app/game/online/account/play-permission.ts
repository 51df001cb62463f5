/** A run starts only with the lease in hand, and gives it back at its end. */
import { after, define, ops, wrap } from "../../core/operations";
import { claimGameSession } from "./claim-lease";
import { authenticated, canPlay } from "./state";
import { accountStatus, updateAccountUi } from "./view";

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

/** The start that waits for the lease. Who presses again meanwhile waits with it. */
let waiting: Promise<boolean> | null = null;

async function startWithLease(start: () => boolean | Promise<boolean>): Promise<boolean> {
  if ((await claimGameSession()) && canPlay()) {
    updateAccountUi(); // an earlier refusal no longer holds
    return start();
  }
  if (authenticated()) {
    ops.openMenu();
    ops.openDeckPage("play"); // there stands the reason
  }
  return false;
}

// With a lease in hand the start is immediate; otherwise the answer comes when the service has spoken.
wrap("startGame", "account", (next) => (request) => {
  if (canPlay()) return next(request);
  waiting ??= startWithLease(() => next(request)).finally(() => {
    waiting = null;
  });
  return waiting;
});

after("gameOver", "account", (isOver) => {
  if (isOver) ops.releaseGameSession();
});
