/** What suits the pilot's eyes and ears: shake, flashes, colours, effects, the guns' volume. It belongs to this device. */
import { applyWeaponVolume } from "../audio/weapon-bus";
import { after, before, ops } from "../core/operations";
import { run } from "../core/run";
import { publish } from "../core/services";
import { safeStorageGet, safeStorageSet } from "../core/storage";
import { changeSettings, gameplaySettings } from "./gameplay-settings";

export type Amount = "on" | "reduced" | "off";

export interface ComfortPrefs {
  shake: Amount;
  flashes: Amount;
  /** Danger zones are marked by shape as well as by colour. */
  colorblind: boolean;
  effects: "auto" | "full" | "low";
  /** 0 to 100. */
  weaponVol: number;
  /** A short summary of each run may be sent. */
  stats: boolean;
}

const KEY = "virizaA11y";
const REDUCED_SHAKE = 0.06;
/** Shown to whoever has just chosen how much the picture may shake. */
const SAMPLE_SHAKE = 0.2;
const FLASH_SCALE = { on: 1, reduced: 0.4, off: 0 };
const GLOW_SCALE = { on: 1, reduced: 0.7, off: 0.5 };

/** Until the pilot has chosen, the system's wish for less motion holds; it is not stored as the pilot's own. */
function readPrefs(): ComfortPrefs {
  const wantsLess = typeof matchMedia !== "undefined" && matchMedia("(prefers-reduced-motion: reduce)").matches;
  const motion: Amount = wantsLess ? "reduced" : "on";
  const defaults: ComfortPrefs = {
    shake: motion,
    flashes: motion,
    colorblind: false,
    effects: "auto",
    weaponVol: 100,
    stats: true,
  };
  try {
    const stored: unknown = JSON.parse(safeStorageGet(KEY) ?? "{}");
    return stored && typeof stored === "object" ? { ...defaults, ...stored } : defaults;
  } catch {
    return defaults;
  }
}

export const comfort = readPrefs();

/** How much the picture shakes. What an older slider has left of it still holds, until the pilot chooses here. */
export function shakeInForce(): Amount {
  const { screenShake } = gameplaySettings();
  if (screenShake === 0) return "off";
  return screenShake < 1 && comfort.shake === "on" ? "reduced" : comfort.shake;
}

function apply(): void {
  const volume = Number(comfort.weaponVol) || 0;
  publish("__virizaWeaponVolume", Math.min(100, Math.max(0, volume)) / 100);
  applyWeaponVolume();
  const { classList } = document.documentElement;
  classList.toggle("a11y-flash-reduced", comfort.flashes === "reduced");
  classList.toggle("a11y-flash-off", comfort.flashes === "off");
}

function save(): void {
  safeStorageSet(KEY, JSON.stringify(comfort));
  apply();
}

export function changeComfort(changes: Partial<ComfortPrefs>): void {
  Object.assign(comfort, changes);
  save();
  if (changes.shake) changeSettings({ screenShake: 1 });
  if (changes.shake && changes.shake !== "off") run.cameraShake = SAMPLE_SHAKE;
  ops.renderMenus();
}

after("init", "comfort-settings", apply);

before("updateCameraEffects", "comfort-settings", () => {
  if (comfort.shake === "off") run.cameraShake = 0;
  else if (comfort.shake === "reduced") run.cameraShake = Math.min(REDUCED_SHAKE, run.cameraShake);
});

declare module "../core/services" {
  interface Services {
    __virizaA11y: {
      version: string;
      prefs: ComfortPrefs;
      /** Factors on screen flashes and on glows. */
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
    return FLASH_SCALE[comfort.flashes] ?? 1;
  },
  get glowScale() {
    return GLOW_SCALE[comfort.flashes] ?? 1;
  },
  save,
});
