/** Gamepad support: it flies the ship and operates all menus. */

import { isPageCovered, topDialog } from "../../../core/browser/dialogs";
import { clock } from "../../../core/loop/clock";
import { isCombatActive } from "../../../core/loop/run-clock";
import { emit, on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import { run } from "../../../core/state/run";
import { PAD_STICK, pushStick, releaseStick } from "../stick-movement";
import type { ControlAction } from "./actions.data";
import { isWriting } from "./keyboard";
import { focusables, forgetPressed, moveFocus, pressFocused } from "./menu-focus";
import { canControlGameplay, handleEscape, trigger } from "./trigger";

/** Button indices of the standard layout. */
const A = 0;
const B = 1;
const START = 9;
const [UP, DOWN, LEFT, RIGHT] = [12, 13, 14, 15] as const;
/** The cockpit shows the names of some of them: see `PAD_BUTTONS` in `controls.ts`, and `salvo-button.ts`. */
const ACTIONS: readonly [number, ControlAction][] = [
  [A, "dash"],
  [2, "ability"],
  [4, "cycleTarget"],
  [5, "cycleTarget"],
  [8, "clearTarget"],
  [START, "pause"],
];
const SALVO = 3;
/** The right trigger charges a gun that can be charged. */
const CHARGE = 7;
/** The gamepad's id when it charges a gun. Mouse and fingers use the ids of their pointers, which aren't negative. */
const PAD_ID = -1;

/** In menus the stick moves the focus beyond the first deflection, and counts as centred below the second. */
const MOVE_THRESHOLD = 0.5;
const REST_THRESHOLD = 0.3;
/** If the stick is held, the focus moves again after the first delay, and then at the second interval. */
const FIRST_REPEAT_MS = 260;
const REPEAT_MS = 140;
/** Other input within this time after the gamepad's doesn't count as a change of input device. */
const DEVICE_SWITCH_DELAY_MS = 300;

/** By gamepad index: which buttons were down at the last reading. */
const downButtons = new Map<number, boolean[]>();

let usingPad = false;
let lastActivityAt = 0;
/** When the focus may move again, and whether it has already moved since the stick was centred. */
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

/** For each button, whether it was pressed since the last reading. Holding it doesn't count. */
function newPresses({ index, buttons }: Gamepad): boolean[] {
  const before = downButtons.get(index) ?? [];
  const now = buttons.map(({ pressed }) => pressed);
  downButtons.set(index, now);
  return now.map((isDown, button) => isDown && !before[button]);
}

const stick = { x: 0, y: 0 };

/** Reads the left stick. The D-pad takes precedence, at full deflection. */
function readStick({ axes, buttons }: Gamepad): void {
  const isDown = (button: number) => buttons[button]?.pressed ?? false;
  stick.x = isDown(RIGHT) ? 1 : isDown(LEFT) ? -1 : (axes[0] ?? 0);
  stick.y = isDown(DOWN) ? 1 : isDown(UP) ? -1 : (axes[1] ?? 0);
}

function readPad(): void {
  const pad = connectedPad();
  // Disconnecting the gamepad releases the trigger, too.
  if (!pad?.buttons[CHARGE]?.pressed) services.virizaTargetingV2?.releaseCharge(PAD_ID);
  if (!pad) {
    releaseStick(PAD_STICK);
    return;
  }
  readStick(pad);
  const deflection = Math.hypot(stick.x, stick.y);
  const pressed = newPresses(pad);
  if (isPageCovered() || services.virizaBootScreen?.visible()) {
    releaseStick(PAD_STICK);
    return;
  }
  if (deflection > PAD_STICK.deadZone || pad.buttons.some((button) => button.pressed)) {
    setUsingPad(true);
    lastActivityAt = clock.now();
  }
  if (canControlGameplay()) {
    controlShip(deflection, pressed);
  } else {
    releaseStick(PAD_STICK);
    navigate(deflection, pressed);
    if (pressed[B]) goBack();
    if (pressed[START]) resumeOrLaunch();
  }
}

function controlShip(deflection: number, pressed: readonly boolean[]): void {
  if (deflection > PAD_STICK.deadZone) pushStick(PAD_STICK, stick.x, stick.y);
  else releaseStick(PAD_STICK);
  // Between waves the ship doesn't move. The stick and A then operate the offers on the screen.
  const isFighting = isCombatActive();
  for (const [button, action] of ACTIONS) if (pressed[button] && (isFighting || button !== A)) trigger(action);
  if (pressed[SALVO]) services.virizaSalvo?.launch();
  if (pressed[B] && isFighting) services.virizaCarrierDefense?.activateShield();
  if (pressed[CHARGE]) services.virizaTargetingV2?.startCharge(PAD_ID);
  if (isFighting) forgetPressed();
  else navigate(deflection, pressed);
}

/** Moves the focus with the stick, and clicks the focused control with A. */
function navigate(deflection: number, pressed: readonly boolean[]): void {
  moveFocusByStick(deflection);
  if (pressed[A]) pressFocused();
}

function moveFocusByStick(deflection: number): void {
  const now = clock.now();
  if (deflection < REST_THRESHOLD) {
    nextStepAt = 0;
    isRepeating = false;
  }
  if (deflection <= MOVE_THRESHOLD || now < nextStepAt) return;
  nextStepAt = now + (isRepeating ? REPEAT_MS : FIRST_REPEAT_MS);
  isRepeating = true;
  if (Math.abs(stick.x) > Math.abs(stick.y)) moveFocus(Math.sign(stick.x), 0);
  else moveFocus(0, Math.sign(stick.y));
}

/** Leaves a text field of the menu, or else does the same as Escape. */
function goBack(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && !topDialog() && isWriting({ target: field })) field.blur();
  else handleEscape();
}

/** Returns to the paused run or checkpoint, or else clicks the button that launches or retries a run. */
function resumeOrLaunch(): void {
  if (run.gameRunning && run.menuOpen) {
    trigger("pause");
    return;
  }
  const buttons = [...(topDialog() ?? document).querySelectorAll<HTMLElement>("#dvLaunch, .dv-death-retry")];
  buttons.find((button) => button.checkVisibility())?.click();
}

/** While a gamepad is in use, the focused control has a visible ring. */
function setUsingPad(isUsed: boolean): void {
  if (usingPad === isUsed) return;
  usingPad = isUsed;
  document.documentElement.classList.toggle("gp-focus", isUsed);
  emit("controlsChanged"); // the cockpit shows the names of the keys or buttons in use
}

/** The player has switched to mouse, keyboard or touch. */
function onOtherInput({ isTrusted }: Event): void {
  if (!usingPad || !isTrusted || clock.now() - lastActivityAt < DEVICE_SWITCH_DELAY_MS) return;
  setUsingPad(false);
}

/** Replaces the last notice about the gamepad. */
function showConnectionNotice(text: string): void {
  ops.endNotices("gpToast");
  ops.showMegaToast(text, "", { id: "gpToast", ms: 5000 });
}

on("ready", () => {
  for (const type of ["mousedown", "keydown", "touchstart"]) {
    window.addEventListener(type, onOtherInput, { capture: true, passive: true });
  }
  window.addEventListener("gamepadconnected", () =>
    showConnectionNotice("Controller connected: A dash · X ability · Y salvo · Start pause"),
  );
  window.addEventListener("gamepaddisconnected", () => {
    releaseStick(PAD_STICK);
    showConnectionNotice("Controller disconnected");
  });
});

// Before the frame's simulation steps, so that they already use the new input.
on("frameStart", readPad);

declare module "../../../core/services" {
  interface Services {
    virizaGamepad: {
      version: string;
      focusables(): HTMLElement[];
      /** Moves the focus in a direction; positive y is down. */
      move(dx: number, dy: number): void;
      /** Whether the gamepad was the last input device used. */
      usingPad(): boolean;
    };
  }
}

publish("virizaGamepad", { version: "1.3.1", focusables, move: moveFocus, usingPad: () => usingPad });
