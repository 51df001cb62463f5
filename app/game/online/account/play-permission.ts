/** A run starts only with the lease in hand, and gives it back at its end. */
import { after, define, ops, wrap } from "../../core/operations";
import { claimGameSession } from "./claim-lease";
import { authenticated, canPlay } from "./state";
import { accountStatus } from "./view";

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

// With a lease in hand the start is immediate; otherwise the answer comes when the service has spoken.
wrap("startGame", "account", (next) => (request) => {
  if (canPlay()) return next(request);
  return claimGameSession().then((granted) => {
    if (granted && canPlay()) return next(request);
    if (authenticated()) {
      ops.openMenu();
      ops.renderMenus();
    }
    return false;
  });
});

after("gameOver", "account", (isOver) => {
  if (isOver) ops.releaseGameSession();
});
