/** How tests and benchmarks start Chromium: WebGL without a graphics card, and sound without a click. */
import { findChromium } from "../tools/chromium.mjs";

export const CHROMIUM_OPTIONS = {
  executablePath: findChromium(),
  args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--autoplay-policy=no-user-gesture-required"],
};
