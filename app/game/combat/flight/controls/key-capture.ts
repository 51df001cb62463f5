/** Rebinding an action: waits for the next key press. */
import { emit } from "../../../core/moments";
import { actionRow, type ControlAction } from "./actions.data";
import { setControlsStatus } from "./announcer";
import { defaultBindings, isValidCode, setBinding, settings, writeSettings } from "./bindings";
import { clearMovement } from "./held-keys";

/** The action that is waiting for a key. */
let listeningAction: ControlAction | null = null;

export function waitingAction(): ControlAction | null {
  return listeningAction;
}

/** Binds the action to the next key that is pressed. */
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

/** Takes a key press for the waiting action. False if the key should be handled as usual. */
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

/** Restores the default bindings. */
export function resetBindings(): true {
  settings.bindings = { ...defaultBindings };
  listeningAction = null;
  clearMovement();
  writeSettings();
  emit("controlsChanged");
  setControlsStatus("Default desktop bindings restored.", true);
  return true;
}
