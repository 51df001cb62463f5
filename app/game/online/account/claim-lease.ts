/** Claims the play lease before a run and renews it while the run goes on. */
import { messageOf, refusalOf } from "../../core/browser/ask-service";
import { accountStatus } from "./account-ui";
import { runQueuedUpload } from "./cloud-sync";
import { invalidateAccount } from "./invalidate";
import { canPlay, holdLease, isRunPaused, lease, requestNewLease, requestSession, tellOtherTabs } from "./lease";
import { account, authenticated, captureSignIn } from "./state";
import { endRunWithoutLease } from "./stop-unauthorized-run";
import { upload } from "./upload-state";

/** A lease is renewed once at most this share of its length is left. */
const RENEWAL_SHARE = 0.66;
/** A renewal that fails with less than this left ends the run. */
const LAST_MOMENT_MS = 1200;

/** Returns true when a run may start now. Several calls at the same time share one request. */
export async function claimGameSession(): Promise<boolean> {
  if (account.loggingIn || account.loggingOut || account.reloading) return false;
  const isCurrent = captureSignIn();
  if (account.restoring) await account.restoring;
  if (!isCurrent()) return false;
  if (!authenticated()) {
    invalidateAccount("Log in and load your online profile before playing.");
    return false;
  }
  if (canPlay()) return true;
  if (account.leaseRequest) return account.leaseRequest;

  const request = claimLease(isCurrent).finally(() => {
    if (account.leaseRequest !== request) return;
    account.leaseRequest = null;
    if (isCurrent() && authenticated()) runQueuedUpload();
  });
  account.leaseRequest = request;
  return request;
}

async function claimLease(isCurrent: () => boolean): Promise<boolean> {
  const { token } = account;
  const isSameToken = () => isCurrent() && authenticated() && token === account.token;
  // An upload that was sent without a lease must arrive before the lease locks the profile.
  await upload.inFlight?.catch(() => {});
  if (!isSameToken()) return false;
  try {
    const response = await requestNewLease(true);
    if (!isSameToken()) {
      requestSession("release", { leaseToken: response.leaseToken }, token).catch(() => {});
      return false;
    }
    holdLease(response, createRenewal(isCurrent, response.leaseToken));
    tellOtherTabs();
    return true;
  } catch (error) {
    if (isCurrent()) showRefusal(error);
    return false;
  }
}

/** Shows why no run starts. */
function showRefusal(error: unknown): void {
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

/** Returns the function that renews the lease if that is due. `tickLease` calls it every second. */
function createRenewal(isCurrent: () => boolean, token: string): () => void {
  const isHeld = () => isCurrent() && lease.token === token;
  let isRenewing = false;

  function extend(newToken = token): void {
    lease.token = token = newToken;
    lease.expiresAt = Date.now() + lease.lengthMs;
  }

  async function renew(): Promise<void> {
    try {
      await requestSession("heartbeat", { leaseToken: token });
      if (isHeld()) extend();
    } catch (error) {
      if (!isHeld()) return;
      const { status, code } = refusalOf(error);
      if (status === 409 || code === "game-session-lost") await claimAgain();
      else handleFailure(error);
    }
  }

  /** The service no longer knows this lease. The run goes on if no other page has claimed one. */
  async function claimAgain(): Promise<void> {
    try {
      const { leaseToken } = await requestNewLease();
      if (isHeld()) extend(leaseToken);
    } catch (error) {
      if (isHeld()) handleFailure(error);
    }
  }

  /** If the service didn't respond, the next tick tries again for as long as the lease lasts. */
  function handleFailure(error: unknown): void {
    const { status, message } = refusalOf(error);
    const isLastMoment = !isRunPaused() && Date.now() >= lease.expiresAt - LAST_MOMENT_MS;
    if (status === 401) invalidateAccount();
    else if (status === 409 || isLastMoment) endRunWithoutLease(message);
  }

  return () => {
    if (isRenewing || !isHeld() || Date.now() < lease.expiresAt - RENEWAL_SHARE * lease.lengthMs) return;
    isRenewing = true;
    renew().finally(() => {
      isRenewing = false;
    });
  };
}
