/** Publishes which Apple device this is, and stops pinch gestures from zooming the page on touch screens. */

import { on } from "../core/moments";
import { publish } from "../core/services";
import { type AppleBrowser, appleBrowser } from "./apple-browser";

interface AppleDevice extends AppleBrowser {
  /** Opened from the home screen or the Dock. */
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
  // An iPhone zooms in when a field with small text gets the focus. Since pinching is disabled, players couldn't zoom
  // out again.
  const viewport = document.querySelector<HTMLMetaElement>("meta[name=viewport]");
  if (device.ios && viewport) viewport.content += ", maximum-scale=1";
  if (!isTouchScreen) return;
  // Only Apple's browsers have these events, and they ignore the page's CSS rules for zooming.
  for (const type of ["gesturestart", "gesturechange", "gestureend"]) {
    document.addEventListener(type, (event) => event.preventDefault(), { passive: false });
  }
});
