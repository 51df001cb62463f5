/** Waiting for the key that the pilot wants for an action. */
import { emit } from "../../../core/moments";
import { actionRow, type ControlAction } from "./actions.data";
import { setControlsStatus } from "./announcer";
import { defaultBindings, isValidCode, setBinding, settings, writeSettings } from "./bindings";
import { clearMovement } from "./held-keys";

/** The action that waits for a key. */
let listeningAction: ControlAction | null = null;

export function waitingAction(): ControlAction | null {
  return listeningAction;
}

/** The next key that is pressed becomes the action's own. */
export function beginBindingCapture(id: ControlAction): boolean {
  const action = actionRow(id);
  if (!action) return false;
  clearMovement();
  listeningAction = id;
  emit("controlsChanged");
  const how = "Backspace or Escape cancels, Tab stays reserved for navigation.";
  setControlsStatus(`Press a key for ${action.label}. ${how}`, true);
  return true;
}

export function cancelBindingCapture(isSpoken = true): boolean {
  if (!listeningAction) return false;
  const label = actionRow(listeningAction)?.label ?? "Binding";
  listeningAction = null;
  emit("controlsChanged");
  if (isSpoken) setControlsStatus(`${label} change cancelled.`, true);
  return true;
}

/** Gives a pressed key to the waiting action; false when the key is still free to do what it does. */
export function captureKey(code: string): boolean {
  if (!listeningAction) return false;
  if (code === "Tab") {
    cancelBindingCapture(false);
    setControlsStatus("Binding change cancelled. Tab remains available for navigation.", true);
    return false;
  }
  if (code === "Escape" || code === "Backspace") {
    cancelBindingCapture();
  } else if (isValidCode(code)) {
    const action = listeningAction;
    listeningAction = null;
    setBinding(action, code);
  } else {
    setControlsStatus("That key is reserved. Press a non-modifier key, or Backspace to cancel.", true);
  }
  return true;
}

/** All actions get their first keys back. */
export function resetBindings(): true {
  settings.bindings = { ...defaultBindings };
  listeningAction = null;
  clearMovement();
  writeSettings();
  emit("controlsChanged");
  setControlsStatus("Default desktop bindings restored.", true);
  return true;
}
