/**
 * The pilot's gameplay and accessibility settings, and what follows from them at once. They belong to this device;
 * the pilot's record only carries a copy.
 */
import { riskForRoute } from "../campaign/route-risk";
import { after, before, ops, wrap } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { publish } from "../core/services";
import { safeStorageGet, safeStorageSet } from "../core/storage";

export interface RuleSettings {
  damageNumbers: boolean;
  bossTelegraphs: boolean;
  enemyRoleVfx: boolean;
  campaignMap: boolean;
  colorblindWarnings: boolean;
  /** 0 to 1. */
  screenShake: number;
  /** 0.25 to 1.5. */
  particleScale: number;
  /** 0.75 to 1.3. */
  hudScale: number;
}

const KEY = "drovanneV32Settings";

export const DEFAULT_SETTINGS: Readonly<RuleSettings> = {
  damageNumbers: true,
  bossTelegraphs: true,
  enemyRoleVfx: true,
  campaignMap: true,
  colorblindWarnings: false,
  screenShake: 1,
  particleScale: 1,
  hudScale: 1,
};

/** Least and most of the settings that are amounts. */
export const SETTING_RANGES = {
  screenShake: [0, 1],
  particleScale: [0.25, 1.5],
  hudScale: [0.75, 1.3],
} as const;

/** Any record as settings: a missing one has its default, a switch is on unless it is off, an amount keeps its range. */
export function cleanSettings(record: Readonly<Record<string, unknown>>): RuleSettings {
  const clean = { ...DEFAULT_SETTINGS };
  for (const key of Object.keys(DEFAULT_SETTINGS) as (keyof RuleSettings)[]) {
    if (!(key in record)) continue;
    const value = record[key];
    if (key === "screenShake" || key === "particleScale" || key === "hudScale") {
      const [least, most] = SETTING_RANGES[key];
      clean[key] = Number.isFinite(value) ? Math.min(most, Math.max(least, value as number)) : least;
    } else {
      clean[key] = key === "colorblindWarnings" ? value === true : value !== false;
    }
  }
  return clean;
}

function readSettings(): RuleSettings {
  try {
    const stored = JSON.parse(safeStorageGet(KEY) ?? "{}");
    return cleanSettings(stored !== null && typeof stored === "object" ? stored : {});
  } catch {
    return { ...DEFAULT_SETTINGS };
  }
}

let settings = readSettings();

export function gameplaySettings(): Readonly<RuleSettings> {
  return settings;
}

export function changeSettings(changes: Partial<RuleSettings>): RuleSettings {
  settings = cleanSettings({ ...settings, ...changes });
  safeStorageSet(KEY, JSON.stringify(settings));
  progress.v32Settings = { ...settings };
  ops.saveProgress();
  applySettings();
  return settings;
}

function applySettings(): void {
  ops.updatePresentationClasses();
}

after("init", "gameplay-settings", () => {
  applySettings();
  // Another tab of the game has changed them.
  window.addEventListener("storage", (event) => {
    if (event.key !== KEY) return;
    settings = readSettings();
    applySettings();
  });
});

before("updateCameraEffects", "gameplay-settings", (_now, frameScale) => {
  if (settings.screenShake < 1) run.cameraShake *= settings.screenShake ** frameScale;
});

wrap("spawnFloatingDamageText", "gameplay-settings", (next) => (...args) => {
  if (settings.damageNumbers) next(...args);
});

declare module "../core/services" {
  interface Services {
    VirizaCoreV32: {
      version: string;
      settings(): RuleSettings;
      saveSettings(settings: Partial<RuleSettings>): RuleSettings;
      /** A route's risk, 8 to 100. */
      riskForRoute: typeof riskForRoute;
    };
  }
}

publish("VirizaCoreV32", {
  version: "v32-core-campaign-boss-settings-major-update",
  settings: () => settings,
  saveSettings: changeSettings,
  riskForRoute,
});
