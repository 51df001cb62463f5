/** Which key does what, and the pilot's two switches beside it: kept on the device, never without a key for an action. */

import { safeStorageSet, storedRecord } from "../../../core/browser/storage";
import { emit } from "../../../core/moments";
import { actionDefinitions, actionRow, type ControlAction } from "./actions.data";
import { setControlsStatus } from "./announcer";
import { codeLabel } from "./key-labels";

const STORAGE_KEY = "drovanneControlsV107";

export type Bindings = Record<ControlAction, string>;

export interface ControlSettings {
  bindings: Bindings;
  /** The run pauses when the window loses the focus. */
  pauseOnBlur: boolean;
  /** Screen readers hear which target is locked. */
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

/** Whether an action can have this key. Tab stays for moving the focus. */
export function isValidCode(code: unknown): code is string {
  if (typeof code !== "string" || code.length > 32) return false;
  return /^[A-Za-z][A-Za-z\d]+$/.test(code) && code !== "Tab" && !modifierCodes.includes(code);
}

/** Sound bindings from stored ones: a bad key becomes the action's own, and one clash discards them all. */
function normalizeBindings(stored: unknown): Bindings {
  const codes = { ...(stored as Partial<Bindings> | null) };
  // Older versions paused with Escape.
  if (codes.pause === "Escape") codes.pause = "KeyP";
  const bindings = { ...defaultBindings };
  for (const { id } of actionDefinitions) if (isValidCode(codes[id])) bindings[id] = codes[id];
  const areDistinct = new Set(Object.values(bindings)).size === actionDefinitions.length;
  return areDistinct ? bindings : { ...defaultBindings };
}

/** Takes the settings over from the store; what is broken there becomes the default. */
export function readSettings(): void {
  const stored = storedRecord(STORAGE_KEY);
  settings.bindings = normalizeBindings(stored.bindings);
  settings.pauseOnBlur = stored.pauseOnBlur !== false;
  settings.announceTargets = stored.announceTargets !== false;
}

export function writeSettings(): boolean {
  return safeStorageSet(STORAGE_KEY, JSON.stringify(settings));
}

/** The action that a key does. */
export function actionFor(code: string): ControlAction | undefined {
  return actionDefinitions.find(({ id }) => settings.bindings[id] === code)?.id;
}

/**
 * The key that now does what always lies on this one, like the salvo on F. Where the pilot has given it to an action, that
 * is the key which the action has left.
 */
export function fixedKey(code: string): string {
  const action = actionFor(code);
  return action ? fixedKey(defaultBindings[action]) : code;
}

/** Gives an action a key; an action that had this key gets the old one in return. */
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

/** The key of an action as the player reads it. */
export function bindingLabel(id: ControlAction, fallbackCode = ""): string {
  return codeLabel(settings.bindings[id] || fallbackCode || defaultBindings[id] || "");
}
