/** Uploads the pilot's profile: soon after a change, when the page closes, and again after a failure. */
import { askService, messageOf, type OnlineRequestError, refusalOf } from "../../core/browser/ask-service";
import { PAGE_ID } from "../../core/browser/page-id";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { doublePayments, rebaseCoins } from "../../progression/record/coin-rebase";
import { clampedInt } from "../../progression/record/plain-values";
import { accountStatus, updateAccountUi } from "./account-ui";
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
import { invalidateAccount } from "./invalidate";
import { lease } from "./lease";
import { type ProfileResponse, readProfileResponse, readStoredProfile } from "./profile-response";
import { account, captureSignIn } from "./state";
import { endRunWithoutLease } from "./stop-unauthorized-run";
import { addPendingUpload, clearBaseline, clearPendingUploads, loadBaseline, saveBaseline } from "./sync-baseline";
import { withSyncLock } from "./sync-lock";
import { resetRetryDelay, retryLater, upload } from "./upload-state";

const MIN_AUTO_SYNC_INTERVAL_MS = 10_000;
/** Characters. Browsers refuse a larger body for a request that outlives its page. */
const KEEPALIVE_LIMIT = 60_000;
/** HTTP statuses of a profile that is invalid or too large. */
const FINAL_REFUSALS = [400, 413, 422];

let lastAutoSyncAt = Number.NEGATIVE_INFINITY;
let autoSyncTimer = 0;

/** Whether the profile has changes that the service doesn't have yet. It may have refused them. */
export function hasUnsentChanges(present = profileSignature(onlineProfilePayload())): boolean {
  if (present === upload.signature) return false;
  if (!upload.signature || !sameSignature(present, upload.signature)) return true;
  upload.signature = present; // only the order of the fields differs
  return false;
}

/** Whether there are unsent changes that the service hasn't refused. */
function isUploadDue(): boolean {
  const present = profileSignature(onlineProfilePayload());
  return present !== upload.refused && hasUnsentChanges(present);
}

/**
 * Uploads the profile now. Returns false if nothing was sent. `leaving`: the page is closing, so this can't wait for
 * other tabs.
 */
export async function syncOnlineProfile(token = account.token, leaving = false): Promise<object | false> {
  if (!token || account.loggingIn) return false;
  if (account.leaseRequest) return queueUpload();
  const isSameSignIn = captureSignIn();
  const { accountId } = progress;
  const isCurrent = () => isSameSignIn() && token === account.token && accountId === progress.accountId;

  if (account.restoring) await account.restoring;
  if (!isCurrent() || account.loggingIn || account.hydratedId !== accountId) return false;
  if (account.leaseRequest) return queueUpload();
  if (upload.inFlight) {
    upload.queued = true;
    return upload.inFlight;
  }
  if (upload.revision === null) return false;

  const start = () => uploadProfile(token, isCurrent, leaving);
  upload.inFlight = (leaving ? start() : withSyncLock(start)).finally(() => {
    upload.inFlight = null;
    runQueuedUpload();
  });
  return upload.inFlight;
}

function queueUpload(): false {
  upload.queued = true;
  return false;
}

/** Starts the upload that was requested while another task was in progress. */
export function runQueuedUpload(): void {
  if (!upload.queued) return;
  upload.queued = false;
  syncOnlineProfile().catch(() => {});
}

async function uploadProfile(token: string, isCurrent: () => boolean, leaving: boolean): Promise<object | false> {
  if (!isCurrent()) return false;
  const isSaved = ops.saveProgress(true); // merges what another tab has written
  const { accountId } = progress;
  const profile = onlineProfilePayload();
  const number = addPendingUpload(accountId, profile, isSaved);
  const body = {
    profile,
    revision: loadBaseline(accountId).revision ?? upload.revision,
    sessionId: PAGE_ID,
    leaseToken: lease.token,
    upload: number,
  };
  const keepalive = leaving && JSON.stringify(body).length < KEEPALIVE_LIMIT;
  try {
    const response = readStoredProfile(await askService("/api/profile", { method: "PUT", token, body, keepalive }));
    if (!isCurrent()) return false;
    applyAccepted(accountId, profile, response);
    return response.profile;
  } catch (error) {
    if (!isCurrent()) {
      if (refusalOf(error).code === "profile-conflict") return false;
      throw error;
    }
    const { code, status, message } = refusalOf(error);
    if (code === "profile-conflict") {
      return mergeConflict(accountId, readProfileResponse((error as OnlineRequestError).data));
    }
    if (body.leaseToken && (code === "game-session-lost" || code === "account-already-playing")) {
      endRunWithoutLease(message);
      return uploadProfile(token, isCurrent, leaving); // the service accepts it without a lease
    }
    if (status === 401) invalidateAccount();
    else if (FINAL_REFUSALS.includes(status)) showRefusal(profile, error);
    else retryLater(() => syncOnlineProfile().catch(() => {}));
    throw error;
  }
}

/** The profile isn't sent again before it has changed, and the pilot is told once. */
function showRefusal(profile: CloudProfileRecord, error: unknown): void {
  const isFirst = !upload.refused;
  upload.refused = profileSignature(profile);
  if (!isFirst) return;
  const text = messageOf(error, "The online service refused your progress. It is only saved on this device.");
  accountStatus(text, "error");
  ops.showMegaToast(text, "error");
}

/** The service has stored the upload. Its response may hold fewer coins than were sent: the difference is taken off here. */
function applyAccepted(accountId: string, sent: CloudProfileRecord, response: ProfileResponse): void {
  upload.signature = profileSignature(sent);
  upload.revision = response.revision;
  const missing = clampedInt(sent.coins) - clampedInt(response.profile?.coins);
  if (missing > 0) progress.coins = Math.max(0, progress.coins - missing);
  saveBaseline(accountId, response);
  clearPendingUploads();
  resetRetryDelay();
}

/** Another device has uploaded first. Merges its changes with ours; the next upload sends the result. */
function mergeConflict(accountId: string, response: ProfileResponse): object {
  upload.revision = response.revision;
  resetRetryDelay();
  const remote = response.profile;
  if (!remote) {
    // The service has lost the profile: the next upload restores it from here.
    clearBaseline();
    upload.signature = "";
    return {};
  }
  ops.saveProgress(true);
  const baseline = loadBaseline(accountId, response);
  const { playerName } = progress;
  const own = onlineProfilePayload();
  const merged = mergeCloudProfile(own, baseline.profile, remote);
  applyMergedProfile(merged);
  applyGameSyncData(merged.syncData);
  const paidByBoth = doublePayments(own, baseline.profile, remote);
  progress.coins = rebaseCoins(own.coins, baseline.coins, remote.coins, true, paidByBoth);
  Object.assign(progress, { accountId, playerName, accountEmail: "", usernameChosen: true });
  saveBaseline(accountId, response);
  clearPendingUploads();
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

/** Called after each save: uploads changes soon, at most every 10 s. */
export function scheduleOnlineProfileSync(): void {
  if (!account.token || account.hydratedId !== progress.accountId || autoSyncTimer) return;
  const wait = lastAutoSyncAt + MIN_AUTO_SYNC_INTERVAL_MS - performance.now();
  if (wait <= 0) {
    if (isUploadDue()) autoSync();
    return;
  }
  autoSyncTimer = window.setTimeout(() => {
    autoSyncTimer = 0;
    scheduleOnlineProfileSync();
  }, wait);
}

/** Uploads changes now, because the page may not come back. */
export function flushOnlineProfileSync(): void {
  clearTimeout(autoSyncTimer);
  autoSyncTimer = 0;
  if (account.token && isUploadDue()) autoSync(true);
}

export function syncWhenOnline(): void {
  resetRetryDelay();
  syncOnlineProfile().catch(() => {});
}

/** Called every few seconds, for changes that came without a save. */
export function syncIfChanged(): void {
  if (account.token && isUploadDue()) syncOnlineProfile().catch(() => {});
}
