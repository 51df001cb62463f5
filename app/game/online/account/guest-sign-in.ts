/** The guest part of the sign-in card: a button to play without an account. */
import { html, nothing, render } from "lit-html";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { startGameFromMenu } from "../../progression/run/start-run";
import { hasInvite } from "../coop/invite";
import { claimGameSession } from "./claim-lease";
import { loginAsGuest } from "./sign-in";
import { authenticated } from "./state";
import { storedGuest, storedToken } from "./stored-sign-in";

/** "1" once an account with a password has been signed in on this device. */
const HAS_SIGNED_IN_KEY = "virizaHasSignedIn";
/** Delay between a newcomer's sign-in and first run, so that the player sees the scene first. */
const FIRST_LAUNCH_MS = 400;

export function isGuest(): boolean {
  return Boolean(progress.accountGuest) && authenticated();
}

/** Whether this is a newcomer or a returning guest. The guest button then comes first on the card. */
function isNewVisitor(): boolean {
  return safeStorageGet(HAS_SIGNED_IN_KEY) === null && (storedGuest().key !== "" || hasNoPilot());
}

/** Whether nobody has signed in on this device yet, not even as a guest. */
export function hasNoPilot(): boolean {
  const hasSignedIn = safeStorageGet(HAS_SIGNED_IN_KEY) !== null || storedGuest().key !== "";
  return !hasSignedIn && progress.accountId === "" && storedToken() === "";
}

function buttonLabel(isNew: boolean): string {
  const { key, name } = storedGuest();
  if (key && name) return `Continue as ${name}`;
  return isNew ? "Play now" : "Play as guest";
}

/**
 * Signs in as a guest; returns false if that fails. The first run of a newcomer starts by itself, unless a squad is
 * waiting.
 */
export async function playAsGuest(): Promise<boolean> {
  const isFirst = storedGuest().key === "" && !hasInvite();
  if (!(await loginAsGuest())) return false;
  if (!isFirst) return true;
  claimGameSession(); // ahead of time, so that the run starts without waiting for the service
  setTimeout(() => {
    if (!isGuest() || run.gameRunning) return;
    services.virizaFunnel?.step("guest-autostart");
    startGameFromMenu();
  }, FIRST_LAUNCH_MS);
  return true;
}

let box: HTMLElement | null = null;

/** Draws the guest part: before the form for a newcomer, after it for everybody else. */
function draw(): void {
  const card = document.querySelector(".dv-login-card");
  const form = card?.querySelector("#dvLoginForm");
  const foot = card?.querySelector(".dv-login-foot");
  if (!card || !form || !foot) return;
  const isNew = isNewVisitor();
  card.classList.toggle("dv-guest-first", isNew);
  card.querySelector("#dvLoginSubmit")?.classList.toggle("primary", !isNew);

  box ??= document.createElement("div");
  box.className = "dv-guest-box";
  const next = isNew ? form : foot;
  if (box.nextElementSibling !== next) next.before(box);
  const note = isNew
    ? "No account needed. Save your progress whenever you want."
    : "No account needed. You can save your progress later.";
  render(
    html`
      ${isNew ? nothing : html`<p class="dv-guest-or">or</p>`}
      <button id="dvGuestPlay" class="dv-btn ${isNew ? "primary big" : ""}" type="button" data-meteor-login @click=${playAsGuest}>
        ${buttonLabel(isNew)}
      </button>
      <p class="dv-guest-note">${note}</p>
      ${isNew ? html`<p class="dv-guest-or">or sign in</p>` : nothing}
    `,
    box,
  );
}

/** Updates the card after the account has changed. */
export function updateGuestCard(): void {
  if (progress.accountId && !progress.accountGuest) safeStorageSet(HAS_SIGNED_IN_KEY, "1");
  draw();
}
