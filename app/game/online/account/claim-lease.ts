/** Claims the right to fly before a run and renews it while the run goes on. */
import { messageOf, refusalOf } from "../../core/browser/ask-service";
import { runQueuedUpload } from "./cloud-sync";
import { askForLease, askSession, holdLease } from "./held-lease";
import { invalidateAccount } from "./invalidate";
import { account, authenticated, canPlay, isRunWaiting, lease, sameSignIn } from "./state";
import { upload } from "./upload-state";
import { accountStatus } from "./view";

/** A lease is renewed once this share of its length is all that may still be left. */
const RENEWAL_SHARE = 0.66;
/** A failure this close to the end ends the sign-in. */
const LAST_MOMENT_MS = 1200;

/** True when a run may start now. Whoever asks while a claim is under way gets its answer. */
export async function claimGameSession(): Promise<boolean> {
  if (account.loggingIn || account.loggingOut) return false;
  const isCurrent = sameSignIn();
  if (account.restoring) await account.restoring;
  if (!isCurrent()) return false;
  if (!authenticated()) {
    invalidateAccount("Log in and load your online profile before playing.");
    return false;
  }
  if (canPlay()) return true;
  if (account.claim) return account.claim;

  const claim = requestLease(isCurrent).finally(() => {
    if (account.claim !== claim) return;
    account.claim = null;
    if (isCurrent() && authenticated()) runQueuedUpload();
  });
  account.claim = claim;
  return claim;
}

async function requestLease(isCurrent: () => boolean): Promise<boolean> {
  const { token } = account;
  const isSameToken = () => isCurrent() && authenticated() && token === account.token;
  // What was changed without a lease reaches the service before the run locks it.
  await upload.inFlight?.catch(() => {});
  if (!isSameToken()) return false;
  try {
    const answer = await askForLease();
    if (!isSameToken()) {
      askSession("release", answer.leaseToken, token).catch(() => {});
      return false;
    }
    holdLease(answer, renewal(isCurrent));
    return true;
  } catch (error) {
    if (isCurrent()) tellRefusal(error);
    return false;
  }
}

/** Says why no run starts. */
function tellRefusal(error: unknown): void {
  const { status, code, message, retryAfterMs } = refusalOf(error);
  if (status === 401 || code === "not-authenticated") {
    invalidateAccount(message || "Your pilot login expired. Please sign in again.");
    return;
  }
  let text = message || messageOf(error, "Could not authorize this game session. Please try again.");
  if (code === "account-already-playing") {
    const seconds = Math.ceil(retryAfterMs / 1000);
    text = message || "This pilot account is already playing in another session.";
    text += seconds > 0 ? ` Try again in about ${seconds} seconds.` : " Try again in a moment.";
  }
  accountStatus(text, "error");
}

/** The step that keeps a lease alive; `tickLease` and the lease's own timer call it. */
function renewal(isCurrent: () => boolean): () => void {
  const { token: accountToken } = account;
  const isHeld = () => isCurrent() && lease.accountToken === accountToken;
  let asking = false;

  const renewed = (token = lease.token) => {
    lease.token = token;
    lease.expiresAt = Date.now() + lease.lengthMs;
  };

  async function renew(): Promise<void> {
    try {
      await askSession("heartbeat", lease.token);
      if (isHeld()) renewed();
    } catch (error) {
      if (!isHeld()) return;
      const { status, code } = refusalOf(error);
      if (status === 409 || code === "game-session-lost") await claimAgain();
      else failed(status === 401);
    }
  }

  /** The service no longer knows this lease: the run goes on if nobody else has one. */
  async function claimAgain(): Promise<void> {
    try {
      const answer = await askForLease();
      if (isHeld()) renewed(answer.leaseToken);
    } catch (error) {
      if (isHeld()) failed(refusalOf(error).status > 0);
    }
  }

  /** Without an answer the next step tries again, as long as there is time. */
  function failed(isRefused: boolean): void {
    const isLastMoment = !isRunWaiting() && Date.now() >= lease.expiresAt - LAST_MOMENT_MS;
    if (isRefused || isLastMoment) invalidateAccount();
  }

  return () => {
    if (asking || !isHeld() || Date.now() < lease.expiresAt - RENEWAL_SHARE * lease.lengthMs) return;
    asking = true;
    renew().finally(() => {
      asking = false;
    });
  };
}
