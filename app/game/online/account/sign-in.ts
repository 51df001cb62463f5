/** The ways to sign in: name and password, guest, portal; and from a guest to an account. */
import { askService, INVALID_ANSWER, refusalOf } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { sanitizePilotName } from "../../progression/record/pilot-name";
import { syncOnlineProfile } from "./cloud-sync";
import { inTurn, passRecordTo } from "./last-agreed";
import { type SignInAnswer, showSignedIn, signIn } from "./sign-in-frame";
import { type AccountUser, account, announceAccountChange } from "./state";
import { forgetGuest, setStoredAccountToken, storedGuest, storeGuest } from "./stored-sign-in";
import { accountStatus } from "./view";

async function post<Answer extends SignInAnswer>(path: string, body: object, token?: string, timeoutMs?: number) {
  const answer = await askService<Answer | null>(path, { method: "POST", body, token, timeoutMs });
  if (!answer?.token || !answer.user?.id) throw new Error(INVALID_ANSWER);
  return answer;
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
function registrationFault(username: string, password: string, confirmation: string): string {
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

async function askGuest(): Promise<SignInAnswer> {
  const { key } = storedGuest();
  let answer: GuestAnswer;
  try {
    answer = await post<GuestAnswer>("/api/auth/guest", key ? { guestKey: key } : {});
  } catch (error) {
    if (refusalOf(error).code !== "guest-not-found") throw error;
    // Guests who stay away long are forgotten there. What they have reached is still here, and moves along.
    answer = await post<GuestAnswer>("/api/auth/guest", {});
    if (progress.accountGuest) passRecordTo(answer.user.id);
  }
  storeGuest(answer.guestKey || key, answer.user.username);
  return answer;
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
  // No upload may meet the service between the old token and the new one: it would end the sign-in.
  const user = await inTurn(async () => {
    const answer = await post<SignInAnswer>("/api/auth/upgrade", { username, password }, account.token);
    account.token = answer.token;
    setStoredAccountToken(answer.token);
    return answer.user;
  });
  progress.accountGuest = false;
  progress.playerName = sanitizePilotName(user.username);
  forgetGuest();
  announceAccountChange();
  ops.saveProgress(true);
  showSignedIn();
  accountStatus(`Progress saved. You can now sign in as ${progress.playerName} on any device.`, "good");
  return user;
}
