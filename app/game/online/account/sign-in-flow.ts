/** What every way to sign in has in common: one sign-in at a time, its messages, and a clean state if it fails. */
import { messageOf, refusalOf } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import {
  accountStatus,
  clearPasswords,
  hideAccountLoading,
  setSignInButtons,
  showAccountLoading,
  updateAccountUi,
} from "./account-ui";
import { hydrateOnlineProfile, reloadForCloudState } from "./hydrate";
import { resetSignIn } from "./invalidate";
import { type AccountUser, account, captureSignIn, emitAccountChange } from "./state";
import { setStoredAccountToken } from "./stored-sign-in";

export interface SignInResponse {
  token: string;
  user: AccountUser;
}

interface SignInFlow {
  busy: string;
  /** For the loading screen, if it shows another text than `busy`. */
  loading?: string;
  request: () => Promise<SignInResponse>;
  welcome: (name: string) => string;
  failure: string;
  /** Shown if the pilot is still flying elsewhere; the seconds to wait follow. */
  stillPlaying: string;
}

/** Runs a sign-in. Returns true when the pilot is signed in. */
export async function runSignIn(flow: SignInFlow): Promise<boolean> {
  if (account.loggingIn) return false;
  if (account.loggingOut || run.gameRunning) {
    accountStatus("Log out before changing accounts.", "error");
    return false;
  }
  resetSignIn();
  const isCurrent = captureSignIn();
  account.loggingIn = true;
  account.restoring = null;
  emitAccountChange(); // sockets close before the service revokes the old token
  setSignInButtons(false);
  accountStatus(flow.busy);
  showAccountLoading(flow.loading ?? flow.busy);
  try {
    await ops.releaseGameSession();
    const { token, user } = await flow.request();
    if (!isCurrent()) return false;
    const loaded = await hydrateOnlineProfile(token, user, isCurrent);
    if (!loaded || !isCurrent()) return false;
    setStoredAccountToken(token);
    account.loggingIn = false;
    emitAccountChange();
    refreshSignedInPage();
    accountStatus(flow.welcome(progress.playerName), "good");
    reloadForCloudState(isCurrent);
    return true;
  } catch (error) {
    if (isCurrent()) {
      account.token = "";
      progress.usernameChosen = false;
      accountStatus(failureText(error, flow), "error");
    }
    return false;
  } finally {
    account.loggingIn = false;
    setSignInButtons(true);
    if (isCurrent()) hideAccountLoading();
  }
}

function failureText(error: unknown, flow: SignInFlow): string {
  const { code, retryAfterMs } = refusalOf(error);
  if (code !== "account-already-playing") return messageOf(error, flow.failure);
  const seconds = Math.max(1, Math.ceil((retryAfterMs || 45_000) / 1000));
  return `${flow.stillPlaying} try again in about ${seconds} seconds.`;
}

/** Updates the page for the pilot who is signed in now. */
export function refreshSignedInPage(): void {
  clearPasswords();
  updateAccountUi();
  ops.renderMenus();
  ops.renderScoreboard();
}
