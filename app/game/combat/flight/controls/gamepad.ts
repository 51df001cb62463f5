/** A gamepad flies the ship, and works every menu. The guns fire by themselves, as for every hand. */

import { topDialog } from "../../../core/browser/dialogs";
import { clock } from "../../../core/loop/clock";
import { isRunGoing } from "../../../core/loop/run-clock";
import { emit, on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import { run } from "../../../core/state/run";
import { PAD_STICK, pushStick, releaseStick } from "../stick-movement";
import type { ControlAction } from "./actions.data";
import { isWriting } from "./keyboard";
import { focusables, moveFocus, notePressed, pressFocused } from "./menu-focus";
import { canControlGameplay, handleEscape, trigger } from "./trigger";

/** Buttons by their place in the standard layout. */
const A = 0;
const B = 1;
const START = 9;
const [UP, DOWN, LEFT, RIGHT] = [12, 13, 14, 15] as const;
/** The cockpit names some of them to the pilot: `PAD_BUTTONS` in `controls.ts`, and the salvo's on its own button. */
const ACTIONS: readonly [number, ControlAction][] = [
  [A, "dash"],
  [2, "ability"],
  [4, "cycleTarget"],
  [5, "cycleTarget"],
  [8, "clearTarget"],
  [START, "pause"],
];
const SALVO = 3;
/** The right trigger holds back the shot of a gun that can be charged. */
const CHARGE = 7;
/** No pointer has this id. */
const PAD_ID = -1;

/** In menus the stick moves the focus from here on, and may do so again once it was let back to the second. */
const STEP_FROM = 0.5;
const REST_BELOW = 0.3;
/** Ms from the first step to the second, and between the later ones. */
const FIRST_REPEAT_MS = 260;
const REPEAT_MS = 140;
/** Other input this soon after the pad's own does not mean that it was laid down. */
const PAD_LINGERS_MS = 300;

/** The buttons of each pad that were down when it was last read. */
const downButtons = new Map<number, boolean[]>();

let usingPad = false;
let lastActivityAt = 0;
/** When the focus may move again, and whether it has moved since the stick was at rest. */
let nextStepAt = 0;
let isRepeating = false;

function connectedPad(): Gamepad | null {
  const pads = navigator.getGamepads?.() ?? [];
  let first: Gamepad | null = null;
  for (const pad of pads) {
    if (!pad?.connected) continue;
    if (pad.mapping === "standard") return pad;
    first ??= pad;
  }
  return first;
}

/** The buttons that have gone down since the pad was read last. A button held since before a run began is none of them. */
function freshPresses({ index, buttons }: Gamepad): boolean[] {
  const before = downButtons.get(index) ?? [];
  const now = buttons.map(({ pressed }) => pressed);
  downButtons.set(index, now);
  return now.map((isDown, button) => isDown && !before[button]);
}

const stick = { x: 0, y: 0 };

/** The cross goes before the stick, and always asks for all. */
function readStick({ axes, buttons }: Gamepad): void {
  const isDown = (button: number) => buttons[button]?.pressed ?? false;
  stick.x = isDown(RIGHT) ? 1 : isDown(LEFT) ? -1 : (axes[0] ?? 0);
  stick.y = isDown(DOWN) ? 1 : isDown(UP) ? -1 : (axes[1] ?? 0);
}

function readPad(): void {
  const pad = connectedPad();
  // A pad that is gone holds nothing back either.
  if (!pad?.buttons[CHARGE]?.pressed) services.virizaTargetingV2?.releaseCharge(PAD_ID);
  if (!pad) {
    releaseStick(PAD_STICK);
    return;
  }
  readStick(pad);
  const push = Math.hypot(stick.x, stick.y);
  const pressed = freshPresses(pad);
  if (push > PAD_STICK.deadZone || pad.buttons.some((button) => button.pressed)) {
    usePad(true);
    lastActivityAt = clock.now();
  }
  if (canControlGameplay()) {
    if (push > PAD_STICK.deadZone) pushStick(PAD_STICK, stick.x, stick.y);
    else releaseStick(PAD_STICK);
    // In a break the ship stands still, and the pad chooses among what the break offers.
    const isBreak = !isRunGoing();
    for (const [button, action] of ACTIONS) if (pressed[button] && !(isBreak && button === A)) trigger(action);
    if (pressed[SALVO]) services.virizaSalvo?.launch();
    if (pressed[B] && !isBreak) services.virizaCarrierDefense?.activateShield();
    if (pressed[CHARGE]) services.virizaTargetingV2?.startCharge(PAD_ID);
    if (!isBreak) {
      notePressed();
      return;
    }
    stepThroughMenu(push);
    if (pressed[A]) pressFocused();
  } else {
    releaseStick(PAD_STICK);
    stepThroughMenu(push);
    if (pressed[A]) pressFocused();
    if (pressed[B]) goBack();
    if (pressed[START]) start();
  }
}

function stepThroughMenu(push: number): void {
  const now = clock.now();
  if (push < REST_BELOW) {
    nextStepAt = 0;
    isRepeating = false;
  }
  if (push <= STEP_FROM || now < nextStepAt) return;
  nextStepAt = now + (isRepeating ? REPEAT_MS : FIRST_REPEAT_MS);
  isRepeating = true;
  if (Math.abs(stick.x) > Math.abs(stick.y)) moveFocus(Math.sign(stick.x), 0);
  else moveFocus(0, Math.sign(stick.y));
}

/** One step back: out of a field of the deck, which must not close while somebody writes, else as Escape does. */
function goBack(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && !topDialog() && isWriting({ target: field })) field.blur();
  else handleEscape();
}

/** Goes back to the run, or to the checkpoint whose shop is open, else presses what launches one or tries again. */
function start(): void {
  if (run.gameRunning && run.menuOpen) {
    trigger("pause");
    return;
  }
  const buttons = [...(topDialog() ?? document).querySelectorAll<HTMLElement>("#dvLaunch, .dv-death-retry")];
  buttons.find((button) => button.checkVisibility())?.click();
}

/** With a pad in hand, what it would press wears a ring. */
function usePad(isUsed: boolean): void {
  if (usingPad === isUsed) return;
  usingPad = isUsed;
  document.documentElement.classList.toggle("gp-focus", isUsed);
  emit("controlsChanged"); // the cockpit's buttons name what is in hand
}

/** Another hand is at work. */
function leavePad({ isTrusted }: Event): void {
  if (!usingPad || !isTrusted || clock.now() - lastActivityAt < PAD_LINGERS_MS) return;
  usePad(false);
}

/** Only the newest word on the pad is true. */
function tell(text: string): void {
  ops.endNotices("gpToast");
  ops.showMegaToast(text, "", { id: "gpToast", ms: 5000 });
}

on("ready", () => {
  for (const type of ["mousedown", "keydown", "touchstart"]) {
    window.addEventListener(type, leavePad, { capture: true, passive: true });
  }
  window.addEventListener("gamepadconnected", () =>
    tell("Controller connected: A dash · X ability · Y salvo · Start pause"),
  );
  window.addEventListener("gamepaddisconnected", () => {
    releaseStick(PAD_STICK);
    tell("Controller disconnected");
  });
});

// Read first, so that this frame's steps already fly by it.
on("frameStart", readPad);

declare module "../../../core/services" {
  interface Services {
    virizaGamepad: {
      version: string;
      focusables(): HTMLElement[];
      /** Moves the focus one step; y points down the screen. */
      move(dx: number, dy: number): void;
      /** Whether the pad was the last thing in hand. */
      usingPad(): boolean;
    };
  }
}

publish("virizaGamepad", { version: "1.3.1", focusables, move: moveFocus, usingPad: () => usingPad });
