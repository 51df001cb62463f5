/** Signs out: the progress goes to the service first, then this device forgets the pilot. */
import { askService, refusalOf } from "../../core/browser/ask-service";
import { safeStorageRemove } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { STORAGE_KEY } from "../../core/tables/constants";
import { refillRecord } from "../../progression/record/loaded-record";
import { payRunExperience } from "../../progression/record/score-records";
import { BACKUP_KEY, LEGACY_KEY } from "../../progression/record/stored-copies";
import { applyGameSyncData } from "./cloud-profile";
import { hasUnsentChanges, syncOnlineProfile } from "./cloud-sync";
import { dropSignIn } from "./invalidate";
import { forgetAgreed } from "./last-agreed";
import { account, announceAccountChange, sameSignIn } from "./state";
import { stopUnauthorizedRun } from "./stop-run";
import { setStoredAccountToken, storageWritable, storedToken, TOKEN_KEY } from "./stored-sign-in";
import { upload } from "./upload-state";
import { hideAccountLoading, showAccountLoading, updateAccountUi } from "./view";

/** Older versions kept a copy for recovery here. */
const RECOVERY_KEY = "drovanneRecoveryV108";
const UNSENT = "Your latest progress could not be saved online. Log out without it?";

export async function logout(): Promise<void> {
  const isCurrent = sameSignIn();
  if (!(await ops.mayLeaveRun("Log out?"))) return;
  if (!isCurrent() || account.loggingIn || account.loggingOut) return;
  account.loggingOut = true;
  const { token } = account;
  if (run.gameRunning) payRunExperience();
  stopUnauthorizedRun();
  announceAccountChange();
  showAccountLoading("Saving your progress and signing out of the server...");

  if (token && account.hydratedId) await sendLatest(token).catch(() => {});
  // What the service has not taken stays here, unless the pilot gives it up.
  const isUnsent = isCurrent() && Boolean(account.hydratedId) && hasUnsentChanges();
  if (!isCurrent() || (isUnsent && !(await ops.askPilot(UNSENT)))) {
    account.loggingOut = false;
    hideAccountLoading();
    announceAccountChange();
    return;
  }

  dropSignIn();
  await ops.releaseGameSession();
  if (token) await endToken(token);
  hideAccountLoading();
  forgetPilot();
  location.reload();
}

async function sendLatest(token: string): Promise<void> {
  // What is under way already knows nothing of what the run has just brought.
  await Promise.allSettled([account.claim, upload.inFlight]);
  await syncOnlineProfile(token);
  // One that meets with news from elsewhere only brings them in: the next one carries both.
  if (hasUnsentChanges()) await syncOnlineProfile(token);
}

async function endToken(token: string): Promise<void> {
  try {
    await askService("/api/auth/logout", { method: "POST", token });
  } catch (error) {
    if (refusalOf(error).status !== 401) {
      console.warn("Server logout could not be confirmed:", (error as Error).message);
    }
  }
}

function forgetPilot(): void {
  refillRecord(progress, createDefaultProgress());
  applyGameSyncData({});
  forgetAgreed();
  account.token = "";
  setStoredAccountToken("");
  for (const key of [STORAGE_KEY, BACKUP_KEY, RECOVERY_KEY, LEGACY_KEY]) safeStorageRemove(key);
  ops.saveProgress(true);
  updateAccountUi();
  ops.renderMenus();
}

/** Another tab has signed in or out: this one starts anew with what the store holds now. */
export function followOtherTab(event: StorageEvent): void {
  if (event.key === TOKEN_KEY) followToken(event.newValue ?? "");
}

/** A page that the browser has kept hears of nothing meanwhile. */
export function catchUpWithOtherTabs(): void {
  if (!account.loggingIn && storageWritable()) followToken(storedToken());
}

function followToken(token: string): void {
  if (token === account.token) return;
  dropSignIn();
  stopUnauthorizedRun();
  ops.releaseGameSession();
  account.token = "";
  announceAccountChange();
  location.reload();
}
