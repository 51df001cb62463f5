/** What the anonymous counts know of a device: a random id, and the kind of place where the game is played. */
import { isAndroidApp } from "../../core/browser/build-kind";
import { isOnStorefront } from "../../core/browser/service-address";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";

const ID_KEY = "virizaInstallId";

/** Made on the first call, then kept. */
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
