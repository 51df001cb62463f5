/** Puts the controls to work once the game is there, and offers them to the other rooms. */

import { emit, on } from "../../../core/moments";
import { publish, services } from "../../../core/services";
import type { CombatTarget } from "../../../core/state/records";
import type { ControlAction } from "./actions.data";
import { installAnnouncer } from "./announcer";
import { type Bindings, bindingLabel, fixedKey, readSettings, setBinding, settings } from "./bindings";
import { watchFocus } from "./focus-loss";
import { clearMovement } from "./held-keys";
import { cancelBindingCapture, resetBindings } from "./key-capture";
import { codeLabel, guessLayout, noteLayoutKey } from "./key-labels";
import { listenToKeyboard } from "./keyboard";
import { isManualTarget, setManualTarget } from "./manual-target";
import { buildControlsPanel } from "./panel";
import { assertControls, getState, measureViewport, VERSION } from "./self-check";
import { installTouchControls } from "./touch";
import { checkTouchStick } from "./touch-stick";
import { handleEscape, trigger } from "./trigger";

export interface ControlsService {
  version: string;
  /** Does a one-shot action; true when it happened. */
  trigger(action: ControlAction): boolean;
  handleEscape(): boolean;
  /** Key codes by action, as a copy. */
  getBindings(): Bindings;
  setBinding(action: ControlAction, code: string): boolean;
  resetBindings(): true;
  label(action: ControlAction, fallbackCode?: string): string;
  keyName(code?: string): string;
  /** The label of a key outside the actions, wherever it lies now. */
  fixedKeyName(code: string): string;
  /** Locks a target until it is gone or cleared. */
  setManualTarget(target: CombatTarget, source?: "keyboard" | "pointer" | "touch", withEffect?: boolean): boolean;
  isManualTarget(target: CombatTarget | null): boolean;
  /** What the controls are at. */
  getState(): ReturnType<typeof getState>;
  /** Whether the Flight Controls panel, as it is open now, fits the window. */
  measureViewport(): ReturnType<typeof measureViewport>;
  /** Draws the panel anew. */
  refresh(): ReturnType<typeof getState>;
  /** Whether the controls have all their parts. */
  assert(): ReturnType<typeof assertControls>;
}

declare module "../../../core/services" {
  interface Services {
    VirizaControlsV107: ControlsService;
  }
}

/** Where a pad in the standard layout has what the cockpit names. */
const PAD_BUTTONS: Partial<Record<ControlAction, string>> = { dash: "A", ability: "X", pause: "Start" };

/** The key of an action as the player reads it; its button with a pad in hand. */
export const labelOf = (action: ControlAction, fallbackCode?: string): string =>
  (services.virizaGamepad?.usingPad() && PAD_BUTTONS[action]) || bindingLabel(action, fallbackCode);

publish("VirizaControlsV107", {
  version: VERSION,
  trigger,
  handleEscape,
  getBindings: () => ({ ...settings.bindings }),
  setBinding,
  resetBindings,
  label: labelOf,
  keyName: codeLabel,
  fixedKeyName: (code) => codeLabel(fixedKey(code)),
  setManualTarget: (target, _source, withEffect) => setManualTarget(target, withEffect),
  isManualTarget,
  getState,
  measureViewport,
  refresh() {
    emit("controlsChanged");
    return getState();
  },
  assert: assertControls,
});

on("ready", () => {
  readSettings();
  installAnnouncer();
  buildControlsPanel();
  learnLayout();
  listenToKeyboard();
  watchFocus();
  installTouchControls();
  window.addEventListener("viriza-cloud-game-state", () => {
    readSettings();
    cancelBindingCapture(false);
    emit("controlsChanged");
  });
  document.documentElement.classList.add("viriza-controls-v107");
});

on("hudUpdate", checkTouchStick);

// A key that is held while a screen opens is forgotten: its end may go to that screen.
for (const opened of ["menuOpened", "checkpointOpened"] as const) on(opened, clearMovement);

/** Some browsers know what stands on each key. */
interface KeyboardWithMap {
  getLayoutMap?(): Promise<ReadonlyMap<string, string>>;
}

async function learnLayout(): Promise<void> {
  guessLayout(navigator.languages[0] ?? document.documentElement.lang);
  const { keyboard } = navigator as Navigator & { keyboard?: KeyboardWithMap };
  try {
    for (const [code, key] of (await keyboard?.getLayoutMap?.()) ?? []) noteLayoutKey(code, key);
  } catch {
    // The language and the pressed keys tell enough.
  }
}
