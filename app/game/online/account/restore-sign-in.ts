/** Signs the pilot in again who was signed in when the page was last open. */
import { askService, INVALID_ANSWER, messageOf, refusalOf, UNREACHABLE } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { accountMessage, accountStatus, hideAccountLoading, showAccountLoading, updateAccountUi } from "./account-ui";
import { hydrateOnlineProfile, reloadForCloudState } from "./hydrate";
import { invalidateAccount } from "./invalidate";
import { loginAsGuest } from "./sign-in";
import { refreshSignedInPage } from "./sign-in-flow";
import { type AccountUser, account, captureSignIn } from "./state";
import { setStoredAccountToken, storedGuest, storedToken } from "./stored-sign-in";

const OFFLINE = "You are offline. Kalvion waits for the network to sign you in.";
/** For a device on which nobody is signed in. */
const OFFLINE_SIGNED_OUT = "You are offline. You can sign in once the network is back.";

export function restoreStoredAccount(): void {
  const token = storedToken();
  if (!token) {
    // Only the identity is cleared; coins and purchases stay on the device.
    if (progress.accountId) {
      progress.accountId = "";
      progress.accountEmail = "";
      progress.usernameChosen = false;
      ops.saveProgress(true);
    }
    updateAccountUi();
    if (!navigator.onLine) accountStatus(OFFLINE_SIGNED_OUT);
    return;
  }
  showAccountLoading("Restoring your saved pilot profile...");
  const restoring = restore(token).finally(() => {
    // A later sign-in may have put something else here, which must not be cleared. The callback
    // runs after the assignment below, even if `restore` ends at once.
    if (account.restoring === restoring) account.restoring = null;
  });
  account.restoring = restoring;
}

async function restore(token: string): Promise<void> {
  // Captured before the first request, so that every later step can tell whether another sign-in
  // has replaced this one.
  const isCurrent = captureSignIn();
  try {
    const { user } = await askService<{ user: AccountUser }>("/api/auth/me", { token });
    if (!isCurrent() || !(await hydrateOnlineProfile(token, user, isCurrent)) || !isCurrent()) return;
    // Stored only once the profile is loaded and this sign-in is still the current one.
    setStoredAccountToken(token);
    refreshSignedInPage();
    reloadForCloudState(isCurrent);
  } catch (error) {
    if (!isCurrent()) return;
    // Only a 401 means that the token is refused. After other failures it stays stored, so
    // `restoreWhenOnline` can try again.
    if (refusalOf(error).status !== 401) {
      const reason = `Online profile could not be restored: ${messageOf(error, INVALID_ANSWER)}`;
      accountStatus(navigator.onLine ? reason : OFFLINE, "error");
    } else if (storedGuest().key && progress.accountGuest) {
      hideAccountLoading();
      // This restore no longer counts as pending while the guest signs in.
      account.restoring = null;
      await loginAsGuest();
      return;
    } else {
      invalidateAccount("Your session has ended. Please log in again to play.");
    }
  } finally {
    // A restore that was overtaken must not hide the loading screen of its successor.
    if (isCurrent()) hideAccountLoading();
  }
}

/**
 * Called when the network is back: the page may have been opened offline. Only messages about the network disappear: a
 * pilot who was signed out still sees the reason.
 */
export function restoreWhenOnline(): void {
  if (account.loggingIn || account.restoring) return;
  // A stored token without one in `account` means that the restore hasn't succeeded. `OFFLINE` is
  // missing from the list below because it is shown with the token still stored.
  if (!account.token && storedToken()) restoreStoredAccount();
  else if ([OFFLINE_SIGNED_OUT, UNREACHABLE].includes(accountMessage())) updateAccountUi();
}
