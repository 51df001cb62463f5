/** Tells which of Apple's devices this is, and keeps fingers on any screen from zooming the page. */

import { on } from "../core/moments";
import { publish } from "../core/services";
import { type AppleBrowser, appleBrowser } from "./apple-browser";

interface AppleDevice extends AppleBrowser {
  /** Opened from the Home Screen or the Dock. */
  standalone: boolean;
}

declare module "../core/services" {
  interface Services {
    virizaApple: AppleDevice;
  }
}

on("ready", () => {
  const { userAgent, maxTouchPoints } = navigator;
  const isOnHomeScreen = (navigator as { standalone?: boolean }).standalone === true;
  const device = {
    ...appleBrowser(userAgent, maxTouchPoints),
    standalone: isOnHomeScreen || matchMedia("(display-mode: standalone)").matches,
  };
  publish("virizaApple", device);

  const isTouchScreen = maxTouchPoints > 0 || matchMedia("(pointer: coarse)").matches;
  const { classList } = document.documentElement;
  classList.toggle("is-ios", device.ios);
  classList.toggle("is-ipad", device.ipad);
  classList.toggle("is-mac-safari", device.macSafari);
  classList.toggle("is-standalone", device.standalone);
  classList.toggle("is-touch-screen", isTouchScreen);
  // An iPhone zooms in on a field with small letters, and whose fingers may not zoom would never get out again.
  const viewport = document.querySelector<HTMLMetaElement>("meta[name=viewport]");
  if (device.ios && viewport) viewport.content += ", maximum-scale=1";
  if (!isTouchScreen) return;
  // They come only there, and heed none of the page's own rules for zooming.
  for (const type of ["gesturestart", "gesturechange", "gestureend"]) {
    document.addEventListener(type, (event) => event.preventDefault(), { passive: false });
  }
});
