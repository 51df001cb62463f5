/** Sets up all input devices, and publishes the controls to other folders and the console. */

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

interface ControlsService {
  version: string;
  /** Performs a one-shot action; false if it isn't possible now. */
  trigger(action: ControlAction): boolean;
  handleEscape(): boolean;
  /** Key codes by action, as a copy. */
  getBindings(): Bindings;
  setBinding(action: ControlAction, code: string): boolean;
  resetBindings(): true;
  label(action: ControlAction, fallbackCode?: string): string;
  keyName(code?: string): string;
  /** The name of the current key of a command that can't be rebound. */
  fixedKeyName(code: string): string;
  /** Locks a target until it is gone or cleared. */
  setManualTarget(target: CombatTarget, source?: "keyboard" | "pointer" | "touch", withEffect?: boolean): boolean;
  isManualTarget(target: CombatTarget | null): boolean;
  getState(): ReturnType<typeof getState>;
  /** Checks whether the open Flight Controls panel fits the window. */
  measureViewport(): ReturnType<typeof measureViewport>;
  /** Renders the panel again. */
  refresh(): ReturnType<typeof getState>;
  /** Checks whether the controls are set up correctly. */
  assert(): ReturnType<typeof assertControls>;
}

declare module "../../../core/services" {
  interface Services {
    VirizaControlsV107: ControlsService;
  }
}

/** Names of the gamepad's buttons that the cockpit shows, for the standard layout. */
const PAD_BUTTONS: Partial<Record<ControlAction, string>> = { dash: "A", ability: "X", pause: "Start" };

/** The name of an action's key, or of its gamepad button while a gamepad is in use. */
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
  detectKeyboardLayout();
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

// Release all keys when a screen opens: it may receive their keyup events.
for (const opened of ["menuOpened", "checkpointOpened"] as const) on(opened, clearMovement);

/** Not all browsers support this. */
interface KeyboardWithMap {
  getLayoutMap?(): Promise<ReadonlyMap<string, string>>;
}

async function detectKeyboardLayout(): Promise<void> {
  guessLayout(navigator.languages[0] ?? document.documentElement.lang);
  const { keyboard } = navigator as Navigator & { keyboard?: KeyboardWithMap };
  try {
    for (const [code, key] of (await keyboard?.getLayoutMap?.()) ?? []) noteLayoutKey(code, key);
  } catch {
    // The language and the keys that the player presses are enough.
  }
}
