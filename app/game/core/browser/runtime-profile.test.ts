/*
 * Checks device detection and interface scaling with plain values, so neither test reads a real
 * page.
 */
import { expect, it } from "vitest";
import { type DeviceFacts, detectRuntimeProfile, displayUiScale } from "./runtime-profile";

const desktop: DeviceFacts = {
  userAgent: "X11; Linux x86_64",
  coarsePointer: false,
  touchPoints: 0,
  width: 1920,
  height: 1080,
  protocol: "https:",
  nativeBridge: false,
};

// 768 is below the limit of 820, so the small laptop is mobile, but without a coarse pointer it is
// no phone.
it.each([
  ["a desktop", {}, ""],
  ["a touch laptop", { touchPoints: 10 }, "isTouch"],
  ["a small touch laptop", { touchPoints: 10, width: 1366, height: 768 }, "isTouch isMobile"],
  ["a phone", { coarsePointer: true, width: 844, height: 390 }, "isTouch isMobile isPhone"],
  [
    "an Android tablet",
    { userAgent: "Linux; ANDROID 14", coarsePointer: true },
    "isAndroid isTouch isNativeApp isMobile isPhone",
  ],
  ["the Android app", { nativeBridge: true }, "isNativeApp"],
])("%s has the profile: %s", (_, facts, kinds) => {
  const profile = detectRuntimeProfile({ ...desktop, ...facts });
  // Flags are compared in the order of the returned object, so the expected words must keep it.
  expect(Object.entries(profile).flatMap(([kind, holds]) => (holds ? kind : []))).toEqual(
    kinds.split(" ").filter(Boolean),
  );
});

// 1280 / 1600 = 0.8 is raised to 1, and 2400 / 900 = 2.67 is capped at 2.2.
it.each([
  [1280, 720, 1],
  [1920, 1080, 1.2],
  [4000, 2400, 2.2],
])("a window of %i × %i scales the interface by %d", (width, height, scale) => {
  expect(displayUiScale(width, height)).toBe(scale);
});
