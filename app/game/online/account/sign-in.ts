/** All ways to sign in: name and password, guest, portal, and the sign-in that this device remembers. */
import { ops } from "../../core/operations";
import { progress } from "../../core/progress";
import { run } from "../../core/run";
import { sanitizePilotName } from "../../progress/pilot-name";
import { syncOnlineProfile } from "./cloud-sync";
import { type AccountUser, hydrateOnlineProfile, reloadForCloudState } from "./hydrate";
import { dropSignIn, invalidateAccount } from "./invalidate";
import { askService, messageOf, refusalOf } from "./requests";
import { account, announceAccountChange, sameSignIn } from "./state";
import { forgetGuest, setStoredAccountToken, storedGuest, storedToken, storeGuest } from "./stored-sign-in";
import {
  accountStatus,
  clearPasswords,
  hideAccountLoading,
  setSignInButtons,
  showAccountLoading,
  updateAccountUi,
} from "./view";

interface SignInAnswer {
  token: string;
  user: AccountUser;
}

interface SignInFlow {
  busy: string;
  /** The same for the loading screen, if it says more there. */
  loading?: string;
  ask: () => Promise<SignInAnswer & { carryOver?: boolean }>;
  welcome: (name: string) => string;
  failure: string;
  /** What a refusal for a running game says; the seconds follow. */
  stillPlaying: string;
}

const post = <Answer>(path: string, body: object, token?: string, timeoutMs?: number) =>
  askService<Answer>(path, { method: "POST", body, token, timeoutMs });

/** The frame that every sign-in runs in; true when the pilot is signed in. */
async function signIn(flow: SignInFlow): Promise<boolean> {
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
    const { token, user, carryOver } = await flow.ask();
    if (!isCurrent()) return false;
    const loaded = await hydrateOnlineProfile(token, user, isCurrent, carryOver);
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

function showSignedIn(): void {
  clearPasswords();
  updateAccountUi();
  ops.renderMenus();
  ops.renderScoreboard();
}

const IN_SESSION = "This pilot is still in a game session. If you closed it,";

export async function login(
  username: string,
  password: string,
  mode: "login" | "register" = "login",
): Promise<boolean> {
  if (!username.trim() || !password) {
    accountStatus("Enter your pilot username and password.", "error");
    return false;
  }
  const isNew = mode === "register";
  return signIn({
    busy: isNew ? "Creating your pilot account..." : "Signing in...",
    loading: isNew ? undefined : "Signing in and loading your pilot profile...",
    ask: () => post(`/api/auth/${mode}`, { username: username.trim(), password }),
    welcome: (name) => `${isNew ? "Pilot account created. " : ""}Welcome aboard, ${name}.`,
    failure: isNew ? "Unable to create the account." : "Unable to sign in.",
    stillPlaying:
      "This pilot is still in a game session (another device, or a game that just closed). If you closed it,",
  });
}

/** What is wrong with a new account's name and password; empty when nothing is. */
export function registrationFault(username: string, password: string, confirmation: string): string {
  const usable = username.replace(/[^a-z0-9 _-]/gi, "").trim();
  if (usable.length < 2) return "Choose a pilot name with at least 2 letters or numbers.";
  if (password.length < 8 || password.length > 128) return "Password must contain 8 to 128 characters.";
  return password === confirmation ? "" : "Passwords do not match.";
}

export async function register(username: string, password: string, confirmation = password): Promise<boolean> {
  const fault = registrationFault(username, password, confirmation);
  if (!fault) return login(username, password, "register");
  accountStatus(fault, "error");
  return false;
}

export function loginAsGuest(): Promise<boolean> {
  return signIn({
    busy: storedGuest().key ? "Loading your guest pilot..." : "Creating a guest pilot...",
    ask: askGuest,
    welcome: (name) => `Welcome aboard, ${name}. You are playing as a guest.`,
    failure: "Unable to sign in.",
    stillPlaying: IN_SESSION,
  });
}

type GuestAnswer = SignInAnswer & { guestKey?: string };

async function askGuest(): Promise<SignInAnswer & { carryOver?: boolean }> {
  const { key } = storedGuest();
  let answer: GuestAnswer;
  let carryOver = false;
  try {
    answer = await post<GuestAnswer>("/api/auth/guest", key ? { guestKey: key } : {});
  } catch (error) {
    if (refusalOf(error).code !== "guest-not-found") throw error;
    // Guests who stay away long are forgotten there. What they have reached is still here, and moves along.
    forgetGuest();
    answer = await post<GuestAnswer>("/api/auth/guest", {});
    carryOver = Boolean(progress.accountGuest);
  }
  storeGuest(answer.guestKey || key, answer.user.username);
  return { ...answer, carryOver };
}

export function loginWithY8(accessToken: string): Promise<boolean> {
  const guestToken = progress.accountGuest ? account.token : undefined;
  let linked = false;
  return signIn({
    busy: "Signing in with Y8...",
    ask: async () => {
      const answer = await post<SignInAnswer & { linked?: boolean }>(
        "/api/auth/y8",
        { accessToken },
        guestToken,
        15_000,
      );
      linked = Boolean(answer.linked);
      if (linked) forgetGuest();
      return answer;
    },
    welcome: (name) => `${linked ? "Progress saved. " : ""}Welcome aboard, ${name}.`,
    failure: "Unable to sign in.",
    stillPlaying: IN_SESSION,
  });
}

/** Turns the signed-in guest into an account with a password. A failure's message is meant for the player. */
export async function upgradeGuest(username: string, password: string): Promise<AccountUser> {
  if (!account.token || !progress.accountGuest) throw new Error("Only guest pilots can save their progress this way.");
  if (run.gameRunning) throw new Error("Finish or quit your run first.");
  await syncOnlineProfile().catch(() => {});
  const { token, user } = await post<SignInAnswer>("/api/auth/upgrade", { username, password }, account.token);
  account.token = token;
  progress.accountGuest = false;
  progress.playerName = sanitizePilotName(user.username);
  setStoredAccountToken(token);
  forgetGuest();
  announceAccountChange();
  ops.saveProgress(true);
  showSignedIn();
  accountStatus(`Progress saved. You can now sign in as ${progress.playerName} on any device.`, "good");
  return user;
}

/** Brings back the pilot who was signed in when the page was last open. */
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
      accountStatus(`Online profile could not be restored: ${messageOf(error, "")}`, "error");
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
