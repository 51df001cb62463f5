/** How the pilot wants to shoot: who aims, and whether the phone trembles. Kept on the device. */
import { safeStorageGet, safeStorageSet } from "../core/storage";

export interface ShootingPrefs {
  aim: "auto" | "manual";
  vibrate: boolean;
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
