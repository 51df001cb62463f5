/** How the pilot wants to shoot: who aims, and whether the phone trembles. Kept on the device. */
import { clock } from "../core/clock";
import { define, ops } from "../core/operations";
import { runtimeProfile } from "../core/runtime-profile";
import { safeStorageSet, storedRecord } from "../core/storage";

declare module "../core/operations" {
  interface Operations {
    /** Lets the phone tremble for so many ms, if the pilot likes it. */
    vibrate(ms: number): void;
  }
}

export interface ShootingPrefs {
  aim: "auto" | "manual";
  vibrate: boolean;
}

const KEY = "virizaShootingPrefs";

export const shootingPrefs: ShootingPrefs = { aim: "auto", vibrate: true, ...storedRecord(KEY) };

function saveShootingPrefs(): void {
  safeStorageSet(KEY, JSON.stringify(shootingPrefs));
}

export function setAim(mode: string): void {
  shootingPrefs.aim = mode === "manual" ? "manual" : "auto";
  saveShootingPrefs();
}

/** Turned on, it is felt at once. */
export function setVibration(isOn: boolean): void {
  shootingPrefs.vibrate = isOn;
  saveShootingPrefs();
  if (isOn) ops.vibrate(30);
}

const VIBRATION_GAP_MS = 200;
let lastVibration = Number.NEGATIVE_INFINITY;

define("vibrate", (ms) => {
  const now = clock.now();
  if (!shootingPrefs.vibrate || now - lastVibration < VIBRATION_GAP_MS) return;
  const isPhone = runtimeProfile.isMobile || matchMedia("(pointer: coarse)").matches;
  if (isPhone && navigator.vibrate?.(ms)) lastVibration = now;
});
