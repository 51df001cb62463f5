/** Play at once, without a name or a password: the guest's place on the sign-in card. */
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

/** "1" once a pilot with a password has been signed in on this device. */
const HAS_SIGNED_IN_KEY = "virizaHasSignedIn";
/** Between the first sign-in and the first run: time to see where one is. */
const FIRST_LAUNCH_MS = 400;

export function isGuest(): boolean {
  return Boolean(progress.accountGuest) && authenticated();
}

/** Whether the way in without an account comes first on the card. */
function isNewVisitor(): boolean {
  return safeStorageGet(HAS_SIGNED_IN_KEY) === null && (storedGuest().key !== "" || hasNoPilot());
}

/** Whether nobody has ever signed in on this device, not even as a guest. */
export function hasNoPilot(): boolean {
  const hasSignedIn = safeStorageGet(HAS_SIGNED_IN_KEY) !== null || storedGuest().key !== "";
  return !hasSignedIn && progress.accountId === "" && storedToken() === "";
}

function buttonLabel(isNew: boolean): string {
  const { key, name } = storedGuest();
  if (key && name) return `Continue as ${name}`;
  return isNew ? "Play now" : "Play as guest";
}

/** Signs a guest in; false when that failed. The very first time the first run follows by itself, unless a squad waits. */
export async function playAsGuest(): Promise<boolean> {
  const isFirst = storedGuest().key === "" && !hasInvite();
  if (!(await loginAsGuest())) return false;
  if (!isFirst) return true;
  claimGameSession(); // the run finds the right to fly in its hand, and begins without waiting for the service
  setTimeout(() => {
    if (!isGuest() || run.gameRunning) return;
    services.virizaFunnel?.step("guest-autostart");
    startGameFromMenu();
  }, FIRST_LAUNCH_MS);
  return true;
}

let box: HTMLElement | null = null;

/** Draws the guest's place: before the form for a newcomer, after it for everybody else. */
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

/** Keeps the card in line with who has been here. */
export function followAccount(): void {
  if (progress.accountId && !progress.accountGuest) safeStorageSet(HAS_SIGNED_IN_KEY, "1");
  draw();
}
