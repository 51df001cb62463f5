/** Key bindings and two related settings, stored on this device. Every action always has a key of its own. */

import { safeStorageSet, storedRecord } from "../../../core/browser/storage";
import { emit } from "../../../core/moments";
import { actionDefinitions, actionRow, type ControlAction } from "./actions.data";
import { setControlsStatus } from "./announcer";
import { codeLabel } from "./key-labels";

const STORAGE_KEY = "drovanneControlsV107";

export type Bindings = Record<ControlAction, string>;

export interface ControlSettings {
  bindings: Bindings;
  /** Pauses the run when the window loses focus. */
  pauseOnBlur: boolean;
  /** Speaks the names of manually locked targets to screen readers. */
  announceTargets: boolean;
}

const modifierCodes = [
  "AltLeft",
  "AltRight",
  "ControlLeft",
  "ControlRight",
  "MetaLeft",
  "MetaRight",
  "ShiftLeft",
  "ShiftRight",
  "CapsLock",
  "NumLock",
  "ScrollLock",
];

export const defaultBindings: Readonly<Bindings> = Object.freeze(
  Object.fromEntries(actionDefinitions.map((row) => [row.id, row.defaultCode])) as Bindings,
);

export const settings: ControlSettings = {
  bindings: { ...defaultBindings },
  pauseOnBlur: true,
  announceTargets: true,
};

/** Whether a key can be bound to an action. Tab is reserved for moving the focus. */
export function isValidCode(code: unknown): code is string {
  if (typeof code !== "string" || code.length > 32) return false;
  return /^[A-Za-z][A-Za-z\d]+$/.test(code) && code !== "Tab" && !modifierCodes.includes(code);
}

/**
 * Validates stored bindings. An invalid key is replaced with the default one; if two actions share a key, all are
 * reset.
 */
function normalizeBindings(stored: unknown): Bindings {
  const codes = { ...(stored as Partial<Bindings> | null) };
  // Older versions paused with Escape.
  if (codes.pause === "Escape") codes.pause = "KeyP";
  const bindings = { ...defaultBindings };
  for (const { id } of actionDefinitions) if (isValidCode(codes[id])) bindings[id] = codes[id];
  const areDistinct = new Set(Object.values(bindings)).size === actionDefinitions.length;
  return areDistinct ? bindings : { ...defaultBindings };
}

/** Loads the stored settings. Invalid values are replaced with the defaults. */
export function readSettings(): void {
  const stored = storedRecord(STORAGE_KEY);
  settings.bindings = normalizeBindings(stored.bindings);
  settings.pauseOnBlur = stored.pauseOnBlur !== false;
  settings.announceTargets = stored.announceTargets !== false;
}

export function writeSettings(): boolean {
  return safeStorageSet(STORAGE_KEY, JSON.stringify(settings));
}

/** The action that a key is bound to. */
export function actionFor(code: string): ControlAction | undefined {
  return actionDefinitions.find(({ id }) => settings.bindings[id] === code)?.id;
}

/**
 * The current key of a command that can't be rebound, like the salvo on F. If the pilot has bound that key to an
 * action, the command moves to the action's default key, which is now free.
 */
export function fixedKey(code: string): string {
  const action = actionFor(code);
  return action ? fixedKey(defaultBindings[action]) : code;
}

/** Binds an action to a key. If another action already has that key, the two swap keys. */
export function setBinding(id: ControlAction, code: string): boolean {
  const action = actionRow(id);
  if (!action || !isValidCode(code)) return false;
  const { bindings } = settings;
  const oldCode = bindings[id];
  const partner = actionDefinitions.find((row) => row.id !== id && bindings[row.id] === code);
  bindings[id] = code;
  if (partner) bindings[partner.id] = oldCode;
  writeSettings();
  emit("controlsChanged");
  const swap = partner ? ` ${partner.label} moved to ${codeLabel(oldCode)}.` : "";
  setControlsStatus(`${action.label} set to ${codeLabel(code)}.${swap}`, true);
  return true;
}

/** The name of an action's key, for the player. */
export function bindingLabel(id: ControlAction, fallbackCode = ""): string {
  return codeLabel(settings.bindings[id] || fallbackCode || defaultBindings[id] || "");
}
