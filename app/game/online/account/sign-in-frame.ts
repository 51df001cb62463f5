/** The frame that every sign-in runs in: one at a time, with its texts, and without a trace when it fails. */
import { messageOf, refusalOf } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { hydrateOnlineProfile, reloadForCloudState } from "./hydrate";
import { dropSignIn } from "./invalidate";
import { type AccountUser, account, announceAccountChange, sameSignIn } from "./state";
import { setStoredAccountToken } from "./stored-sign-in";
import {
  accountStatus,
  clearPasswords,
  hideAccountLoading,
  setSignInButtons,
  showAccountLoading,
  updateAccountUi,
} from "./view";

export interface SignInAnswer {
  token: string;
  user: AccountUser;
}

interface SignInFlow {
  busy: string;
  /** The same for the loading screen, if it says more there. */
  loading?: string;
  ask: () => Promise<SignInAnswer>;
  welcome: (name: string) => string;
  failure: string;
  /** What a refusal for a running game says; the seconds follow. */
  stillPlaying: string;
}

/** The frame that every sign-in runs in; true when the pilot is signed in. */
export async function signIn(flow: SignInFlow): Promise<boolean> {
  if (account.loggingIn) return false;
  if (account.loggingOut || run.gameRunning) {
    accountStatus("Log out before changing accounts.", "error");
    return false;
  }
  dropSignIn();
  const isCurrent = sameSignIn();
  account.loggingIn = true;
  account.restoring = null;
  announceAccountChange(); // connections close before the service ends the old token
  setSignInButtons(false);
  accountStatus(flow.busy);
  showAccountLoading(flow.loading ?? flow.busy);
  try {
    await ops.releaseGameSession();
    const { token, user } = await flow.ask();
    if (!isCurrent()) return false;
    const loaded = await hydrateOnlineProfile(token, user, isCurrent);
    if (!loaded || !isCurrent()) return false;
    setStoredAccountToken(token);
    account.loggingIn = false;
    announceAccountChange();
    showSignedIn();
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

/** Brings the page in line with the pilot who is signed in now. */
export function showSignedIn(): void {
  clearPasswords();
  updateAccountUi();
  ops.renderMenus();
  ops.renderScoreboard();
}
