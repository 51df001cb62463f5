/** Which build of the game this page is. */
import { isOnStorefront } from "./service-address";

/**
 * Each kind looks for updates in its own way. "none" doesn't: portals update the game themselves, and the development
 * server always serves the latest code.
 */
export type BuildKind = "none" | "desktop" | "android" | "itch" | "web";

const BUNDLE = /game\/bundle-[0-9a-f]{10}\.js/;

/** Whether this is a portal's build. Some portals forbid external links and payments. */
export const isPortal = () => "__virizaY8" in window || "__virizaPortal" in window;

/** Whether the page runs in the Android app, as opposed to a browser on Android. */
export function isAndroidApp(): boolean {
  const { protocol, hostname } = location;
  const isLocalOnAndroid = hostname === "localhost" && /android/i.test(navigator.userAgent);
  return protocol === "kalvion-app:" || "virizaNativeApp" in window || isLocalOnAndroid;
}

/** The name of the build's main script, which is different for each build. Empty on the development server. */
export function buildName(): string {
  return BUNDLE.exec(document.querySelector<HTMLScriptElement>('script[src*="game/bundle-"]')?.src ?? "")?.[0] ?? "";
}

/** The release's version. Empty on the development server. */
export function pageVersion(): string {
  return document.querySelector<HTMLMetaElement>('meta[name="viriza-version"]')?.content ?? "";
}

export function buildKind(): BuildKind {
  if (isPortal()) return "none";
  if (globalThis.virizaShell) return "desktop";
  if (isAndroidApp()) return "android";
  if (isOnStorefront()) return "itch";
  return buildName() ? "web" : "none";
}
