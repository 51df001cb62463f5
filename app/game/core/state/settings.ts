/**
 * What the pilot has chosen on this device. Whoever follows a setting reads it here at the moment he acts; whoever must
 * do something about a change is a layer on `ops.applySettings`.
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

type ValuesOf<Rows extends Record<string, { start: unknown }>> = { -readonly [Key in keyof Rows]: Rows[Key]["start"] };
export type GameplaySettings = ValuesOf<typeof GAMEPLAY>;
export type ComfortSettings = ValuesOf<typeof COMFORT>;
export type ShootingSettings = ValuesOf<typeof SHOOTING>;
const startsOf = (rows: Record<string, { start: unknown }>) =>
  Object.fromEntries(Object.entries(rows).map(([key, { start }]) => [key, start]));

/** Any record as settings: a switch keeps its start unless it is plainly turned, an amount keeps its range. */
export function cleanGameplay(record: Readonly<Record<string, unknown>>): GameplaySettings {
  const clean = startsOf(GAMEPLAY);
  for (const [key, row] of Object.entries(GAMEPLAY)) {
    if (!(key in record)) continue;
    const value = record[key];
    if (!("least" in row)) clean[key] = value === !row.start ? value : row.start;
    else clean[key] = Number.isFinite(value) ? Math.min(row.most, Math.max(row.least, value as number)) : row.least;
  }
  return clean as GameplaySettings;
}

export const gameplay = cleanGameplay(storedRecord(GAMEPLAY_KEY));
export const comfort = { ...startsOf(COMFORT), ...storedRecord(COMFORT_KEY) } as ComfortSettings;
export const shooting = { ...startsOf(SHOOTING), ...storedRecord(SHOOTING_KEY) } as ShootingSettings;
/** Whether the crew speaks on the radio. */
export const storyPrefs = { radio: true, ...storedRecord(STORY_KEY) };

/** Follows each change of a setting, and the game's start. */
export function applySettings(): void {
  emit("settingsChanged");
}
on("ready", () => {
  applySettings();
  // Another tab of the game, or another device of the pilot's, has changed them.
  window.addEventListener("storage", ({ key }) => key === GAMEPLAY_KEY && readAgain());
  window.addEventListener("viriza-cloud-game-state", readAgain);
});

function readAgain(): void {
  Object.assign(gameplay, cleanGameplay(storedRecord(GAMEPLAY_KEY)));
  applySettings();
}

/** The pilot's record carries a copy, which is brought up to date by each save. */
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
}

/** Factors on flashes over the screen, and on glows. */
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
      /** Stores what stands in `prefs`, and applies it. */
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
