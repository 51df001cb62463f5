/** How the pilot wants to shoot: who aims, and whether what he holds trembles. Kept on the device. */
import { clock } from "../core/clock";
import { define, ops } from "../core/operations";
import { runtimeProfile } from "../core/runtime-profile";
import { services } from "../core/services";
import { safeStorageGet, safeStorageSet } from "../core/storage";

declare module "../core/operations" {
  interface Operations {
    /** Lets the phone or the gamepad in the pilot's hands tremble for so many ms, if the pilot likes it. */
    vibrate(ms: number): void;
  }
}

export interface ShootingPrefs {
  aim: "auto" | "manual";
  vibrate: boolean;
  /** The pilot knows how to hold a shot back. */
  hasCharged?: boolean;
}

const KEY = "virizaShootingPrefs";

export const shootingPrefs: ShootingPrefs = { aim: "auto", vibrate: true, ...stored() };

/** What is stored; a record that can't be read counts as none. */
function stored(): Partial<ShootingPrefs> {
  try {
    const record: unknown = JSON.parse(safeStorageGet(KEY, "{}") as string);
    return record && typeof record === "object" ? record : {};
  } catch {
    return {};
  }
}

function saveShootingPrefs(): void {
  safeStorageSet(KEY, JSON.stringify(shootingPrefs));
}

export function setAim(mode: string): void {
  shootingPrefs.aim = mode === "manual" ? "manual" : "auto";
  saveShootingPrefs();
}

export function noteCharge(): void {
  if (shootingPrefs.hasCharged) return;
  shootingPrefs.hasCharged = true;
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
  if (!services.virizaGamepad?.rumble(ms) && !(isPhone && navigator.vibrate?.(ms))) return;
  lastVibration = now;
});
