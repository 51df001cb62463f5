/**
 * The current settings of this device. Read them here whenever you need them, for example `gameplay.hudScale`. If a
 * change needs a reaction, listen to `settingsChanged`.
 */

import { safeStorageSet, storedRecord } from "../browser/storage";
import { exposeToConsole } from "../console-names";
import { emit, on } from "../moments";
import { ops } from "../operations";
import { publish } from "../services";
import { COMFORT, GAMEPLAY, SHOOTING } from "./settings.data";

const GAMEPLAY_KEY = "drovanneV32Settings";
const COMFORT_KEY = "virizaA11y";
const SHOOTING_KEY = "virizaShootingPrefs";
const STORY_KEY = "virizaStoryPrefs";

type ValuesOf<Rows extends Record<string, { initial: unknown }>> = {
  -readonly [Key in keyof Rows]: Rows[Key]["initial"];
};
export type GameplaySettings = ValuesOf<typeof GAMEPLAY>;
export type ComfortSettings = ValuesOf<typeof COMFORT>;
export type ShootingSettings = ValuesOf<typeof SHOOTING>;
const defaultsOf = (rows: Record<string, { initial: unknown }>) =>
  Object.fromEntries(Object.entries(rows).map(([key, { initial }]) => [key, initial]));

/**
 * Turns a stored record into valid settings. A switch only changes if the stored value is the opposite boolean, and
 * numbers are clamped to their range.
 */
export function cleanGameplay(record: Readonly<Record<string, unknown>>): GameplaySettings {
  const clean = defaultsOf(GAMEPLAY);
  for (const [key, row] of Object.entries(GAMEPLAY)) {
    if (!(key in record)) continue;
    const value = record[key];
    if (!("min" in row)) clean[key] = value === !row.initial ? value : row.initial;
    else clean[key] = Number.isFinite(value) ? Math.min(row.max, Math.max(row.min, value as number)) : row.min;
  }
  return clean as GameplaySettings;
}

export const gameplay = cleanGameplay(storedRecord(GAMEPLAY_KEY));
export const comfort = { ...defaultsOf(COMFORT), ...storedRecord(COMFORT_KEY) } as ComfortSettings;
export const shooting = { ...defaultsOf(SHOOTING), ...storedRecord(SHOOTING_KEY) } as ShootingSettings;
/** `radio`: whether the crew talks to the pilot. */
export const storyPrefs = { radio: true, ...storedRecord(STORY_KEY) };

/** Whether danger is shown in orange and safety in blue, instead of red and green. */
export const isColorblind = (): boolean => comfort.colorblind === true || gameplay.colorblindWarnings;

function applySettings(): void {
  emit("settingsChanged");
}

on(
  "ready",
  () => {
    applySettings();
    // Settings can also change in another tab, or arrive with the pilot's account.
    window.addEventListener("storage", ({ key }) => key === GAMEPLAY_KEY && reloadGameplay());
    window.addEventListener("viriza-cloud-game-state", reloadGameplay);
  },
  { order: "first" },
);

function reloadGameplay(): void {
  Object.assign(gameplay, cleanGameplay(storedRecord(GAMEPLAY_KEY)));
  applySettings();
}

/** Saves the pilot's record as well, because it contains a copy of these settings. */
export function changeGameplay(changes: Partial<GameplaySettings>): GameplaySettings {
  Object.assign(gameplay, cleanGameplay({ ...gameplay, ...changes }));
  safeStorageSet(GAMEPLAY_KEY, JSON.stringify(gameplay));
  ops.saveProgress();
  applySettings();
  return gameplay;
}

export function changeComfort(changes: Partial<ComfortSettings>): void {
  Object.assign(comfort, changes);
  saveComfort();
  // Otherwise the older setting would still weaken the shake.
  if (changes.shake) changeGameplay({ screenShake: 1 });
}

export function changeStoryPrefs(changes: Partial<typeof storyPrefs>): void {
  Object.assign(storyPrefs, changes);
  safeStorageSet(STORY_KEY, JSON.stringify(storyPrefs));
  applySettings();
}

function saveComfort(): void {
  safeStorageSet(COMFORT_KEY, JSON.stringify(comfort));
  applySettings();
}

export function changeShooting(changes: Partial<ShootingSettings>): void {
  Object.assign(shooting, changes);
  safeStorageSet(SHOOTING_KEY, JSON.stringify(shooting));
  applySettings();
}

/** Brightness of screen flashes and of glowing effects. */
const FLASH_SCALE = { on: 1, reduced: 0.4, off: 0 };
const GLOW_SCALE = { on: 1, reduced: 0.7, off: 0.5 };
export const flashScale = () => FLASH_SCALE[comfort.flashes] ?? 1;
export const glowScale = () => (GLOW_SCALE[comfort.flashes] ?? 1) * gameplay.effectIntensity;

declare module "../services" {
  interface Services {
    __virizaA11y: {
      version: string;
      prefs: ComfortSettings;
      readonly flashScale: number;
      readonly glowScale: number;
      /** Saves and applies `prefs`. */
      save(): void;
    };
  }
}

publish("__virizaA11y", {
  version: "1.3.1",
  prefs: comfort,
  get flashScale() {
    return flashScale();
  },
  get glowScale() {
    return glowScale();
  },
  save: saveComfort,
});

exposeToConsole({ applySettings });
