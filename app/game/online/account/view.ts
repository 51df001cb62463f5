/** What the account has to say, wherever the page has a place for it. The places are known by their marks. */

import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { authenticated } from "./state";

export type Tone = "" | "good" | "error";

const said = { message: "", tone: "" as Tone };
let loading = false;

function marked<E extends HTMLElement = HTMLElement>(...marks: string[]): E[] {
  return [...document.querySelectorAll<E>(marks.map((mark) => `[data-meteor-${mark}]`).join())];
}

export function accountStatus(message: string, tone: Tone = ""): void {
  Object.assign(said, { message, tone });
  showStatus();
}

function showStatus(): void {
  for (const line of marked("account-status")) {
    setHudText(line, said.message);
    line.dataset.tone = said.tone;
  }
}

// A page of the deck may be drawn for the first time after something was said.
on("menusDrawn", showStatus);

/** Says who is signed in. Whoever has something else to say does so afterwards. */
export function updateAccountUi(): void {
  const isSignedIn = authenticated();
  accountStatus(isSignedIn ? `Connected as ${progress.playerName}.` : "", isSignedIn ? "good" : "");
  for (const field of marked<HTMLInputElement>("username")) {
    field.disabled = isSignedIn;
    if (isSignedIn) field.value = progress.playerName;
  }
}

/** While one sign-in runs no other can be started, wherever its button stands. */
export function setSignInButtons(enabled: boolean): void {
  for (const button of marked<HTMLButtonElement>("login")) button.disabled = !enabled;
}

/** Nobody who sits down here later finds a password in the form. */
export function clearPasswords(): void {
  for (const field of marked<HTMLInputElement>("password", "password-confirm")) field.value = "";
}

/** The account owns the loading screen. */
export function accountLoading(): boolean {
  return loading;
}

export function showAccountLoading(message: string): void {
  loading = true;
  services.VirizaLoadingScreen?.show(message);
}

export function hideAccountLoading(): void {
  loading = false;
  services.VirizaLoadingScreen?.hide();
}
