/** Keeps the profile on the service up to date: soon after a change, once more when the page goes, again after a failure. */
import { askService, type OnlineRequestError, refusalOf } from "../../core/browser/ask-service";
import { PAGE_ID } from "../../core/browser/page-id";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { paidTwice, rebaseCoins } from "../../progression/record/coin-rebase";
import { clampedWhole } from "../../progression/record/plain-values";
import {
  applyCloudQuality,
  applyGameSyncData,
  applyMergedProfile,
  type CloudProfileRecord,
  mergeCloudProfile,
  onlineProfilePayload,
  profileSignature,
  sameSignature,
} from "./cloud-profile";
import { invalidateAccount, LOST } from "./invalidate";
import { forgetAgreed, forgetPending, inTurn, lastAgreed, noteAgreed, notePending } from "./last-agreed";
import { type ProfileAnswer, readProfileAnswer, readStoredProfile } from "./profile-answer";
import { account, lease, sameSignIn } from "./state";
import { resetRetryDelay, retryLater, upload } from "./upload-state";
import { updateAccountUi } from "./view";

const MIN_AUTO_SYNC_INTERVAL_MS = 10_000;
/** Browsers refuse a larger body that is to outlive its page. */
const KEEPALIVE_LIMIT = 60_000;

let lastAutoSyncAt = Number.NEGATIVE_INFINITY;
let autoSyncTimer = 0;

/** Whether there is something that the service has not taken yet. */
export function hasUnsentChanges(): boolean {
  const present = profileSignature(onlineProfilePayload());
  if (present === upload.signature) return false;
  if (!upload.signature || !sameSignature(present, upload.signature)) return true;
  upload.signature = present; // only the order of its fields differs
  return false;
}

/** Uploads now; false when there was nothing to do or the sign-in has changed. `leaving`: the page is going away. */
export async function syncOnlineProfile(token = account.token, leaving = false): Promise<object | false> {
  if (!token || account.loggingIn) return false;
  if (account.claim) return queueUpload();
  const isSameSignIn = sameSignIn();
  const { accountId } = progress;
  const isCurrent = () => isSameSignIn() && token === account.token && accountId === progress.accountId;

  if (account.restoring) await account.restoring;
  if (!isCurrent() || account.loggingIn || account.hydratedId !== accountId) return false;
  if (account.claim) return queueUpload();
  if (upload.inFlight) {
    upload.queued = true;
    return upload.inFlight;
  }
  if (upload.revision === null) return false;

  const send = () => sendProfile(token, isCurrent, leaving);
  upload.inFlight = (leaving ? send() : inTurn(send)).finally(() => {
    upload.inFlight = null;
    runQueuedUpload();
  });
  return upload.inFlight;
}

function queueUpload(): false {
  upload.queued = true;
  return false;
}

/** Starts the upload that was asked for while another task was under way. */
export function runQueuedUpload(): void {
  if (!upload.queued) return;
  upload.queued = false;
  syncOnlineProfile().catch(() => {});
}

async function sendProfile(token: string, isCurrent: () => boolean, leaving: boolean): Promise<object | false> {
  if (!isCurrent()) return false;
  const isSaved = ops.saveProgress(true); // brings in what another tab has written
  const { accountId } = progress;
  const profile = onlineProfilePayload();
  const number = notePending(accountId, profile, isSaved);
  const body = {
    profile,
    revision: lastAgreed(accountId).revision ?? upload.revision,
    sessionId: PAGE_ID,
    leaseToken: lease.token,
    upload: number,
  };
  const keepalive = leaving && JSON.stringify(body).length < KEEPALIVE_LIMIT;
  try {
    const answer = readStoredProfile(await askService("/api/profile", { method: "PUT", token, body, keepalive }));
    if (!isCurrent()) return false;
    takeAccepted(accountId, profile, answer);
    return answer.profile;
  } catch (error) {
    if (!isCurrent()) {
      if (refusalOf(error).code === "profile-conflict") return false;
      throw error;
    }
    const { code, status, message } = refusalOf(error);
    if (code === "profile-conflict") {
      return joinConflict(accountId, readProfileAnswer((error as OnlineRequestError).data));
    }
    if (status === 401) invalidateAccount();
    else if (code === "game-session-lost" || code === "account-already-playing") invalidateAccount(message || LOST);
    else retryLater(() => syncOnlineProfile().catch(() => {}));
    throw error;
  }
}

function takeAccepted(accountId: string, sent: CloudProfileRecord, answer: ProfileAnswer): void {
  upload.signature = profileSignature(sent);
  upload.revision = answer.revision;
  const missing = clampedWhole(sent.coins) - clampedWhole(answer.profile?.coins);
  if (missing > 0) progress.coins = Math.max(0, progress.coins - missing);
  noteAgreed(accountId, answer);
  forgetPending();
  resetRetryDelay();
}

/** Another device was quicker: its changes come in, ours stay, and the next upload carries both. */
function joinConflict(accountId: string, answer: ProfileAnswer): object {
  upload.revision = answer.revision;
  resetRetryDelay();
  const remote = answer.profile;
  if (!remote) {
    // The service has lost the profile: the next upload brings back what is here.
    forgetAgreed();
    upload.signature = "";
    return {};
  }
  ops.saveProgress(true);
  const agreed = lastAgreed(accountId, answer);
  const { playerName } = progress;
  const own = onlineProfilePayload();
  const merged = mergeCloudProfile(own, agreed.profile, remote);
  applyMergedProfile(merged);
  applyGameSyncData(merged.syncData);
  const twice = paidTwice(own, agreed.profile, remote);
  progress.coins = rebaseCoins(own.coins, agreed.coins, remote.coins, true, twice);
  Object.assign(progress, { accountId, playerName, accountEmail: "", usernameChosen: true });
  noteAgreed(accountId, answer);
  forgetPending();
  applyCloudQuality(merged);
  ops.saveProgress(true);
  updateAccountUi();
  ops.renderMenus();
  ops.updateHud();
  return remote;
}

function autoSync(leaving = false): void {
  lastAutoSyncAt = performance.now();
  syncOnlineProfile(account.token, leaving).catch(() => {});
}

/** After a save: uploads a change soon, at most every 10 s. */
export function scheduleOnlineProfileSync(): void {
  if (!account.token || account.hydratedId !== progress.accountId || autoSyncTimer) return;
  const wait = lastAutoSyncAt + MIN_AUTO_SYNC_INTERVAL_MS - performance.now();
  if (wait <= 0) {
    if (hasUnsentChanges()) autoSync();
    return;
  }
  autoSyncTimer = window.setTimeout(() => {
    autoSyncTimer = 0;
    scheduleOnlineProfileSync();
  }, wait);
}

/** Uploads a change now, because the page may not come back. */
export function flushOnlineProfileSync(): void {
  clearTimeout(autoSyncTimer);
  autoSyncTimer = 0;
  if (account.token && hasUnsentChanges()) autoSync(true);
}

/** The network is back. */
export function syncAfterOutage(): void {
  resetRetryDelay();
  syncOnlineProfile().catch(() => {});
}

/** What no save has announced. */
export function syncIfChanged(): void {
  if (account.token && hasUnsentChanges()) syncOnlineProfile().catch(() => {});
}
