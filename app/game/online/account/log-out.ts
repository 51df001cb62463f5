/**
 * Signs out: uploads the progress first, then removes the pilot from this device. Also follows when another tab signs
 * in or out.
 */
import { askService, refusalOf } from "../../core/browser/ask-service";
import { safeStorageRemove } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { STORAGE_KEY } from "../../core/tables/constants";
import { overwriteRecord } from "../../progression/record/loaded-record";
import { payRunExperience } from "../../progression/record/score-records";
import { BACKUP_KEY, LEGACY_KEY } from "../../progression/record/stored-copies";
import { hideAccountLoading, showAccountLoading, updateAccountUi } from "./account-ui";
import { applyGameSyncData } from "./cloud-profile";
import { hasUnsentChanges, syncOnlineProfile } from "./cloud-sync";
import { resetSignIn } from "./invalidate";
import { account, captureSignIn, emitAccountChange } from "./state";
import { stopUnauthorizedRun } from "./stop-unauthorized-run";
import { setStoredAccountToken, storageWritable, storedToken, TOKEN_KEY } from "./stored-sign-in";
import { clearBaseline } from "./sync-baseline";
import { upload } from "./upload-state";

/** Where older versions kept a recovery copy. */
const RECOVERY_KEY = "drovanneRecoveryV108";
const UNSENT = "Your latest progress could not be saved online. Log out without it?";

export async function logout(): Promise<void> {
  const isCurrent = captureSignIn();
  if (!(await ops.mayLeaveRun("Log out?"))) return;
  if (!isCurrent() || account.loggingIn || account.loggingOut) return;
  account.loggingOut = true;
  const { token } = account;
  if (run.gameRunning) payRunExperience();
  stopUnauthorizedRun();
  emitAccountChange();
  showAccountLoading("Saving your progress and signing out of the server...");

  if (token && account.hydratedId) await uploadLatest(token).catch(() => {});
  // Progress that couldn't be uploaded stays here, unless the pilot agrees to lose it.
  const isUnsent = isCurrent() && Boolean(account.hydratedId) && hasUnsentChanges();
  if (!isCurrent() || (isUnsent && !(await ops.askPilot(UNSENT)))) {
    account.loggingOut = false;
    hideAccountLoading();
    emitAccountChange();
    return;
  }

  resetSignIn();
  await ops.releaseGameSession();
  if (token) await revokeToken(token);
  hideAccountLoading();
  clearPilot();
  location.reload();
}

async function uploadLatest(token: string): Promise<void> {
  // An upload that is already in progress doesn't include what the run has just earned.
  await Promise.allSettled([account.leaseRequest, upload.inFlight]);
  await syncOnlineProfile(token);
  // An upload that runs into a conflict only merges the other device's changes. The next one sends the result.
  if (hasUnsentChanges()) await syncOnlineProfile(token);
}

async function revokeToken(token: string): Promise<void> {
  try {
    await askService("/api/auth/logout", { method: "POST", token });
  } catch (error) {
    if (refusalOf(error).status !== 401) {
      console.warn("Server logout could not be confirmed:", (error as Error).message);
    }
  }
}

function clearPilot(): void {
  overwriteRecord(progress, createDefaultProgress());
  applyGameSyncData({});
  clearBaseline();
  account.token = "";
  setStoredAccountToken("");
  for (const key of [STORAGE_KEY, BACKUP_KEY, RECOVERY_KEY, LEGACY_KEY]) safeStorageRemove(key);
  ops.saveProgress(true);
  updateAccountUi();
  ops.renderMenus();
}

/** Another tab has signed in or out: this page reloads with what is stored now. */
export function followOtherTab(event: StorageEvent): void {
  if (event.key === TOKEN_KEY) reloadForToken(event.newValue ?? "");
}

/** Does the same for a page that the browser has brought back: it received no storage events while it was frozen. */
export function catchUpWithOtherTabs(): void {
  if (!account.loggingIn && storageWritable()) reloadForToken(storedToken());
}

function reloadForToken(token: string): void {
  if (token === account.token) return;
  resetSignIn();
  stopUnauthorizedRun();
  ops.releaseGameSession();
  account.token = "";
  emitAccountChange();
  location.reload();
}
