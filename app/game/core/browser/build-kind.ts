/** Which build of the game this page is, by where it is played. Each learns of newer ones in its own way. */
import { isOnStorefront } from "./service-address";

/**
 * "none" learns of none: portals bring a new one themselves, and a page that is not built changes as it is worked on.
 */
export type BuildKind = "none" | "desktop" | "android" | "itch" | "web";

const BUNDLE = /game\/bundle-[0-9a-f]{10}\.js/;

/** Some portals forbid links and payments of others. */
export const isPortal = () => "__virizaY8" in window || "__virizaPortal" in window;

/** Whether the page lies in the app for Android, and not in a browser there. */
export function isAndroidApp(): boolean {
  const { protocol, hostname } = location;
  const isWithinDevice = hostname === "localhost" && /android/i.test(navigator.userAgent);
  return protocol === "kalvion-app:" || "virizaNativeApp" in window || isWithinDevice;
}

/** The build's name: that of its first script. Empty for a page that is not built. */
export function buildName(): string {
  return BUNDLE.exec(document.querySelector<HTMLScriptElement>('script[src*="game/bundle-"]')?.src ?? "")?.[0] ?? "";
}

/** The release's version; empty for a page that is not built. */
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
