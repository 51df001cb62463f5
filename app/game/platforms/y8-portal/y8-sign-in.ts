/**
 * Signs pilots in with their Y8 account: the button on the sign-in card, and the way for guests to save their progress.
 */
import { services } from "../../core/services";
import { sdk, type Y8User } from "./sdk";

/** Timeout for the portal's sign-in window. */
const SIGN_IN_TIMEOUT_MS = 120_000;

let user: Y8User | undefined;
let waiting: ((user?: Y8User) => void)[] = [];

/** Called by the SDK whenever the player signs in or out at Y8. */
export function updateUser(newUser?: Y8User | null): void {
  user = newUser ?? undefined;
  resolveWaiting(user);
  drawSignIn();
}

function resolveWaiting(newUser?: Y8User): void {
  const resolvers = waiting;
  waiting = [];
  for (const resolve of resolvers) resolve(newUser);
}

/** Opens the portal's sign-in window. Browsers only allow that right after a click. */
function openPortalSignIn(): Promise<Y8User | undefined> {
  return new Promise((resolve) => {
    waiting.push(resolve);
    setTimeout(resolve, SIGN_IN_TIMEOUT_MS);
    Promise.resolve(sdk?.login()).catch(() => resolveWaiting());
  });
}

async function requestAccessToken(): Promise<string | null | undefined> {
  try {
    const player = (await sdk?.getUser()) || (await openPortalSignIn());
    return player && (await sdk?.getAccessToken());
  } catch {
    return undefined;
  }
}

/** Signs in with Y8. Returns true if that worked. A guest keeps the progress. */
export async function signIn(): Promise<boolean> {
  const account = services.virizaOnlineProfile;
  if (!sdk) {
    account?.status("Y8 is still loading. Try again in a moment.", "error");
    return false;
  }
  const token = await requestAccessToken();
  if (token) return (await account?.y8(token).catch(() => false)) ?? false;
  account?.status("Y8 sign-in was cancelled. If no window opened, allow pop-ups for this page and try again.", "error");
  return false;
}

let button: HTMLButtonElement | undefined;

/** Draws the sign-in button, above the guest button. */
export function drawSignIn(): void {
  const guestBox = document.querySelector(".dv-guest-box");
  if (!guestBox) return;
  button ??= createButton();
  if (guestBox.firstElementChild !== button) guestBox.prepend(button);
  const label = user?.nickname ? `Continue as ${user.nickname}` : "Log in with Y8";
  if (button.dataset.label === label) return;
  button.dataset.label = label;
  const badge = document.createElement("b");
  badge.textContent = "Y8";
  button.replaceChildren(badge, " ", label);
}

function createButton(): HTMLButtonElement {
  const element = document.createElement("button");
  element.id = "dvY8Login";
  element.type = "button";
  element.className = "dv-btn dv-y8-login";
  element.dataset.meteorLogin = "";
  element.addEventListener("click", signIn);
  return element;
}
