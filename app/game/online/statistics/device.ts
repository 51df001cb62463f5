/** The device as it appears in anonymous statistics: a random id, and the platform that the game runs on. */
import { isAndroidApp } from "../../core/browser/build-kind";
import { isOnStorefront } from "../../core/browser/service-address";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";

const ID_KEY = "virizaInstallId";

/** Created on the first call, then stored. */
export function installId(): string {
  const known = safeStorageGet(ID_KEY);
  if (known) return known;
  const id = globalThis.crypto?.randomUUID?.() ?? Math.random().toString(36).slice(2) + Date.now().toString(36);
  safeStorageSet(ID_KEY, id);
  return id;
}

const agent = typeof navigator === "undefined" ? "" : navigator.userAgent;

export function platform(isMobile = /iphone|ipad|mobile/i.test(agent)): string {
  if (globalThis.virizaShell) return "windows";
  if (/android/i.test(agent)) return isAndroidApp() ? "android-app" : "android-web";
  if (isMobile) return "mobile-web";
  return isOnStorefront() ? "itch" : "web";
}
