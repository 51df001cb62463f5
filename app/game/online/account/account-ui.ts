/**
 * Shows the account's status on every sign-in card of the page. Their fields and buttons are found by `data-meteor-…`
 * attributes.
 */

import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { authenticated } from "./state";

export type Tone = "" | "good" | "error";

const status = { message: "", tone: "" as Tone };
let isLoading = false;

function findMarked<E extends HTMLElement = HTMLElement>(...names: string[]): E[] {
  return [...document.querySelectorAll<E>(names.map((name) => `[data-meteor-${name}]`).join())];
}

export const accountMessage = () => status.message;

export function accountStatus(message: string, tone: Tone = ""): void {
  Object.assign(status, { message, tone });
  showStatus();
}

function showStatus(): void {
  for (const line of findMarked("account-status")) {
    setHudText(line, status.message);
    line.dataset.tone = status.tone;
  }
}

// A menu page may be drawn for the first time after the status was set.
on("menusDrawn", showStatus);

/** Shows who is signed in. To show another message, call `accountStatus` after this. */
export function updateAccountUi(): void {
  const isSignedIn = authenticated();
  accountStatus(isSignedIn ? `Connected as ${progress.playerName}.` : "", isSignedIn ? "good" : "");
  for (const field of findMarked<HTMLInputElement>("username")) {
    field.disabled = isSignedIn;
    if (isSignedIn) field.value = progress.playerName;
  }
}

/** Disables all sign-in buttons while a sign-in is in progress. */
export function setSignInButtons(enabled: boolean): void {
  for (const button of findMarked<HTMLButtonElement>("login")) button.disabled = !enabled;
}

/** Empties the password fields, so that the next person at this device doesn't find a password in them. */
export function clearPasswords(): void {
  for (const field of findMarked<HTMLInputElement>("password", "password-confirm")) field.value = "";
}

/** Whether the loading screen belongs to a sign-in right now. */
export function accountLoading(): boolean {
  return isLoading;
}

export function showAccountLoading(message: string): void {
  isLoading = true;
  services.VirizaLoadingScreen?.show(message);
}

export function hideAccountLoading(): void {
  isLoading = false;
  services.VirizaLoadingScreen?.hide();
}
