/**
 * Signs the pilot out when the service no longer accepts the sign-in. The progress stays on the device and is merged at
 * the next sign-in.
 */
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { accountStatus, clearPasswords, hideAccountLoading, updateAccountUi } from "./account-ui";
import { account, emitAccountChange } from "./state";
import { stopUnauthorizedRun } from "./stop-unauthorized-run";
import { setStoredAccountToken } from "./stored-sign-in";
import { cancelUploads, upload } from "./upload-state";

const AUTHORIZATION_LOST = "Online play authorization was lost. Please log in again to play.";

/** Forgets the loaded account. Responses that are still on their way to it will be dropped. */
export function resetSignIn(): void {
  account.generation++;
  account.hydratedId = "";
  upload.revision = null;
  cancelUploads();
}

export function invalidateAccount(message = AUTHORIZATION_LOST): void {
  resetSignIn();
  hideAccountLoading();
  stopUnauthorizedRun();
  ops.releaseGameSession();
  account.token = "";
  progress.accountId = "";
  progress.accountEmail = "";
  progress.usernameChosen = false;
  setStoredAccountToken("");
  emitAccountChange();
  ops.saveProgress(true);
  updateAccountUi();
  clearPasswords();
  accountStatus(message, "error");
}
