/** Ends a sign-in that the service no longer accepts. The record stays: signing in again joins what it holds. */
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { account, announceAccountChange } from "./state";
import { stopUnauthorizedRun } from "./stop-run";
import { setStoredAccountToken } from "./stored-sign-in";
import { cancelUploads, upload } from "./upload-state";
import { accountStatus, clearPasswords, hideAccountLoading, updateAccountUi } from "./view";

export const LOST = "Online play authorization was lost. Please log in again to play.";

/** Forgets the loaded account, and every answer that is still on its way to it. */
export function dropSignIn(): void {
  account.generation++;
  account.hydratedId = "";
  upload.revision = null;
  cancelUploads();
}

export function invalidateAccount(message = LOST): void {
  dropSignIn();
  hideAccountLoading();
  stopUnauthorizedRun();
  ops.releaseGameSession();
  account.token = "";
  progress.accountId = "";
  progress.accountEmail = "";
  progress.usernameChosen = false;
  setStoredAccountToken("");
  announceAccountChange();
  ops.saveProgress(true);
  updateAccountUi();
  clearPasswords();
  accountStatus(message, "error");
}
