/** Signing in with the portal's account: its button on the sign-in card, and what a guest does to keep the progress. */
import { services } from "../../core/services";
import { sdk, type Y8User } from "./kit";

/** The portal's window is open for so many ms at most. */
const PATIENCE_MS = 120_000;

let user: Y8User | undefined;
let waiting: ((user?: Y8User) => void)[] = [];

/** The portal tells who is signed in there. */
export function noteUser(known?: Y8User | null): void {
  user = known ?? undefined;
  answer(user);
  drawSignIn();
}

function answer(known?: Y8User): void {
  const heard = waiting;
  waiting = [];
  for (const hear of heard) hear(known);
}

/** Opens the portal's sign-in; browsers allow that only right after a click. */
function askPortal(): Promise<Y8User | undefined> {
  return new Promise((resolve) => {
    waiting.push(resolve);
    setTimeout(resolve, PATIENCE_MS);
    Promise.resolve(sdk?.login()).catch(() => answer());
  });
}

async function accessToken(): Promise<string | null | undefined> {
  try {
    const known = (await sdk?.getUser()) || (await askPortal());
    return known && (await sdk?.getAccessToken());
  } catch {
    return undefined;
  }
}

/** True when the pilot is signed in. A guest's progress comes along. */
export async function signIn(): Promise<boolean> {
  const account = services.virizaOnlineProfile;
  if (!sdk) {
    account?.status("Y8 is still loading. Try again in a moment.", "error");
    return false;
  }
  const token = await accessToken();
  if (token) return (await account?.y8(token).catch(() => false)) ?? false;
  account?.status("Y8 sign-in was cancelled. If no window opened, allow pop-ups for this page and try again.", "error");
  return false;
}

let button: HTMLButtonElement | undefined;

/** Its place comes before the guest's. */
export function drawSignIn(): void {
  const place = document.querySelector(".dv-guest-box");
  if (!place) return;
  button ??= build();
  if (place.firstElementChild !== button) place.prepend(button);
  const label = user?.nickname ? `Continue as ${user.nickname}` : "Log in with Y8";
  if (button.dataset.label === label) return;
  button.dataset.label = label;
  const badge = document.createElement("b");
  badge.textContent = "Y8";
  button.replaceChildren(badge, " ", label);
}

function build(): HTMLButtonElement {
  const element = document.createElement("button");
  element.id = "dvY8Login";
  element.type = "button";
  element.className = "dv-btn dv-y8-login";
  element.dataset.meteorLogin = "";
  element.addEventListener("click", signIn);
  return element;
}
