/** Brings back the pilot who was signed in when the page was last open. */
import { askService, INVALID_ANSWER, messageOf, refusalOf } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { hydrateOnlineProfile, reloadForCloudState } from "./hydrate";
import { invalidateAccount } from "./invalidate";
import { loginAsGuest } from "./sign-in";
import { showSignedIn } from "./sign-in-frame";
import { type AccountUser, account, sameSignIn } from "./state";
import { setStoredAccountToken, storedGuest, storedToken } from "./stored-sign-in";
import { accountStatus, hideAccountLoading, showAccountLoading, updateAccountUi } from "./view";

const OFFLINE = "You are offline. Kalvion waits for the network to sign you in.";

export function restoreStoredAccount(): void {
  const token = storedToken();
  if (!token) {
    if (progress.accountId) {
      progress.accountId = "";
      progress.accountEmail = "";
      progress.usernameChosen = false;
      ops.saveProgress(true);
    }
    updateAccountUi();
    if (!navigator.onLine) accountStatus(OFFLINE);
    return;
  }
  showAccountLoading("Restoring your saved pilot profile...");
  const restoring = restore(token).finally(() => {
    if (account.restoring === restoring) account.restoring = null;
  });
  account.restoring = restoring;
}

async function restore(token: string): Promise<void> {
  const isCurrent = sameSignIn();
  try {
    const { user } = await askService<{ user: AccountUser }>("/api/auth/me", { token });
    if (!isCurrent() || !(await hydrateOnlineProfile(token, user, isCurrent)) || !isCurrent()) return;
    setStoredAccountToken(token);
    showSignedIn();
    reloadForCloudState(isCurrent);
  } catch (error) {
    if (!isCurrent()) return;
    if (refusalOf(error).status !== 401) {
      const reason = `Online profile could not be restored: ${messageOf(error, INVALID_ANSWER)}`;
      accountStatus(navigator.onLine ? reason : OFFLINE, "error");
    } else if (storedGuest().key && progress.accountGuest) {
      hideAccountLoading();
      account.restoring = null;
      await loginAsGuest();
      return;
    } else {
      invalidateAccount("Your session has ended. Please log in again to play.");
    }
  } finally {
    if (isCurrent()) hideAccountLoading();
  }
}

/** The network is back, and the page may have opened without it. */
export function restoreAfterOutage(): void {
  if (!account.token && !account.loggingIn && !account.restoring) restoreStoredAccount();
}
