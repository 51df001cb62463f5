/** The ways to sign in: with name and password, as a guest, or through a portal. Also turns a guest into an account. */
import { askService, INVALID_ANSWER, refusalOf } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { sanitizePilotName } from "../../progression/record/pilot-name";
import { accountStatus } from "./account-ui";
import { hasUnsentChanges, syncOnlineProfile } from "./cloud-sync";
import { refreshSignedInPage, runSignIn, type SignInResponse } from "./sign-in-flow";
import { type AccountUser, account, emitAccountChange } from "./state";
import { forgetGuest, setStoredAccountToken, storedGuest, storeGuest } from "./stored-sign-in";
import { moveProgressTo } from "./sync-baseline";
import { withSyncLock } from "./sync-lock";

/**
 * Callers can rely on a token and a user id: a response that lacks either is thrown as an error,
 * just like a failed request. Only an account that already has a token passes `token` along.
 */
async function post<T extends SignInResponse>(path: string, body: object, token?: string, timeoutMs?: number) {
  const response = await askService<T | null>(path, { method: "POST", body, token, timeoutMs });
  if (!response?.token || !response.user?.id) throw new Error(INVALID_ANSWER);
  return response;
}

/**
 * The sentence stays open at its comma, so whatever shows it has to add the rest.
 */
const STILL_PLAYING = "This pilot is still in a game session. If you closed it,";

/**
 * Registration comes through here too: `mode` is the last part of the request path and picks the
 * texts. Blank input returns false before any request is sent.
 */
export async function login(
  username: string,
  password: string,
  mode: "login" | "register" = "login",
): Promise<boolean> {
  // Only the name is trimmed. Spaces belong to the password, which is sent exactly as typed.
  if (!username.trim() || !password) {
    accountStatus("Enter your pilot username and password.", "error");
    return false;
  }
  const isNew = mode === "register";
  return runSignIn({
    busy: isNew ? "Creating your pilot account..." : "Signing in...",
    loading: isNew ? undefined : "Signing in and loading your pilot profile...",
    request: () => post(`/api/auth/${mode}`, { username: username.trim(), password }),
    welcome: (name) => `${isNew ? "Pilot account created. " : ""}Welcome aboard, ${name}.`,
    failure: isNew ? "Unable to create the account." : "Unable to sign in.",
    stillPlaying:
      "This pilot is still in a game session (another device, or a game that just closed). If you closed it,",
  });
}

/** Returns what is wrong with a new account's name or password, or an empty text. */
function registrationError(username: string, password: string, confirmed: string): string {
  // Other characters are dropped just for this count: "Zoë!" leaves "Zo" and passes, while "é1"
  // leaves "1" and fails. The name itself is sent on unchanged, apart from the trimming in
  // `login`.
  const usable = username.replace(/[^a-z0-9 _-]/gi, "").trim();
  if (usable.length < 2) return "Choose a pilot name with at least 2 letters or numbers.";
  if (password.length < 8 || password.length > 128) return "Password must contain 8 to 128 characters.";
  return password === confirmed ? "" : "Passwords do not match.";
}

/**
 * A caller that leaves out `confirmed` skips the comparison, since it then equals the password.
 */
export async function register(username: string, password: string, confirmed = password): Promise<boolean> {
  const error = registrationError(username, password, confirmed);
  if (!error) return login(username, password, "register");
  accountStatus(error, "error");
  return false;
}

export function loginAsGuest(): Promise<boolean> {
  return runSignIn({
    busy: storedGuest().key ? "Loading your guest pilot..." : "Creating a guest pilot...",
    request: requestGuest,
    welcome: (name) => `Welcome aboard, ${name}. You are playing as a guest.`,
    failure: "Unable to sign in.",
    stillPlaying: STILL_PLAYING,
  });
}

type GuestResponse = SignInResponse & { guestKey?: string };

/**
 * A stored key asks for the same guest again; without one the service is asked for a new guest.
 */
async function requestGuest(): Promise<SignInResponse> {
  const { key } = storedGuest();
  let response: GuestResponse;
  try {
    response = await post<GuestResponse>("/api/auth/guest", key ? { guestKey: key } : {});
  } catch (error) {
    // Only this refusal may lead to a new guest. After any other failure, such as a lost
    // connection, the stored key must stay, or the pilot would be replaced by an empty one.
    if (refusalOf(error).code !== "guest-not-found") throw error;
    // The service deletes guests who haven't played for a while. Their progress is still here, and moves to the new
    // guest.
    response = await post<GuestResponse>("/api/auth/guest", {});
    // Progress that belongs to an account with a password must not move to a guest.
    if (progress.accountGuest) moveProgressTo(response.user.id);
  }
  // When the response brings no key, the one that was sent is kept.
  storeGuest(response.guestKey || key, response.user.username);
  return response;
}

export function loginWithY8(accessToken: string): Promise<boolean> {
  // Sent along so that the service can link the guest to the Y8 account. Other pilots send no
  // token.
  const guestToken = progress.accountGuest ? account.token : undefined;
  // Set by `request` and read by `welcome`, which therefore has to run after it.
  let linked = false;
  return runSignIn({
    busy: "Signing in with Y8...",
    request: async () => {
      const response = await post<SignInResponse & { linked?: boolean }>(
        "/api/auth/y8",
        { accessToken },
        guestToken,
        15_000,
      );
      linked = Boolean(response.linked);
      // The guest now lives on in the Y8 account, so the next guest sign-in here starts a new one.
      // An unlinked guest keeps its key and can still be loaded.
      if (linked) forgetGuest();
      return response;
    },
    welcome: (name) => `${linked ? "Progress saved. " : ""}Welcome aboard, ${name}.`,
    failure: "Unable to sign in.",
    stillPlaying: STILL_PLAYING,
  });
}

/** Gives the signed-in guest a name and a password. The message of a failure can be shown to the player. */
export async function upgradeGuest(username: string, password: string): Promise<AccountUser> {
  if (!account.token || !progress.accountGuest) throw new Error("Only guest pilots can save their progress this way.");
  if (run.gameRunning) throw new Error("Finish or quit your run first.");
  // A failed sync doesn't stop the upgrade; the final message then just leaves out "Progress
  // saved."
  await syncOnlineProfile().catch(() => {});
  const saved = hasUnsentChanges() ? "" : "Progress saved. ";
  // An upload with the old token, while it is being replaced, would end the sign-in.
  const user = await withSyncLock(async () => {
    // If this throws, the pilot remains a guest with the old token and key, because everything
    // below runs only after success.
    const response = await post<SignInResponse>("/api/auth/upgrade", { username, password }, account.token);
    account.token = response.token;
    setStoredAccountToken(response.token);
    return response.user;
  });
  progress.accountGuest = false;
  progress.playerName = sanitizePilotName(user.username);
  forgetGuest();
  emitAccountChange();
  // Stores the new name and the cleared guest flag, so it has to follow both assignments.
  ops.saveProgress(true);
  refreshSignedInPage();
  accountStatus(`${saved}You can now sign in as ${progress.playerName} on any device.`, "good");
  return user;
}
