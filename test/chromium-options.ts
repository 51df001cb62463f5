/** How tests and benchmarks start Chromium: WebGL without a graphics card, and sound without a click. */
import { findChromium } from "../tools/chromium.mjs";

export const CHROMIUM_OPTIONS = {
  executablePath: findChromium(),
  args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--autoplay-policy=no-user-gesture-required"],
};

/** For tests: without a card the page over the scene is put together by plain code, in a third of the time. */
export const TEST_BROWSER = {
  ...CHROMIUM_OPTIONS,
  args: [...CHROMIUM_OPTIONS.args, "--disable-gpu-compositing"],
};
