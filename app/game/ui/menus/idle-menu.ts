/**
 * The moment for what shows itself to the pilot: the command deck is open outside a run, nothing lies over it, and
 * nobody is typing. And the deck follows the calendar when a new day begins under the pilot's hands.
 */

import { isCovered, topDialog } from "../../core/browser/dialogs";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { leftOfDay } from "../../core/values/calendar";
import { isMenuShown } from "./screens";

/** The pilot sees the deck first, for so many ms. */
const LOOK_AROUND_MS = 700;

/** Each answers true when it has shown something: the others wait for the next such moment. */
type Reaction = () => boolean;
const reactions: Reaction[] = [];
let timer = 0;

export function whenMenuIsIdle(react: Reaction): void {
  reactions.push(react);
}

function isMenuIdle(): boolean {
  return (
    isMenuShown() &&
    !run.gameRunning &&
    isSignedIn() &&
    !topDialog() &&
    !isCovered() &&
    !document.activeElement?.matches("input, select") &&
    !services.virizaBootScreen?.visible() &&
    !document.documentElement.classList.contains("dv-quickstart")
  );
}

function lookSoon(): void {
  if (timer || !isMenuIdle()) return;
  timer = window.setTimeout(() => {
    timer = 0;
    if (isMenuIdle()) reactions.some((react) => react());
  }, LOOK_AROUND_MS);
}

on("menusDrawn", lookSoon);
on("bootEnded", lookSoon);

function followMidnight(): void {
  // A little later, so that no rounding leaves it on the day before.
  setTimeout(() => {
    ops.renderMenus();
    followMidnight();
  }, leftOfDay() + 50);
}

on("ready", () => {
  followMidnight();
  // A dialog's closing doesn't bubble.
  document.addEventListener("close", lookSoon, { capture: true });
  // Timers may sleep with the device.
  document.addEventListener("visibilitychange", () => document.hidden || ops.renderMenus());
});
