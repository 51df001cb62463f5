/** Launch options for Chromium in tests and benchmarks: WebGL without a GPU, and sound without a user gesture. */
import { findChromium } from "../tools/chromium.mjs";

export const CHROMIUM_OPTIONS = {
  executablePath: findChromium(),
  args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--autoplay-policy=no-user-gesture-required"],
};

/**
 * For tests and benchmarks: composites the page in software, as Chromium does by itself on a machine without a GPU. That
 * takes a third of the time.
 */
export const TEST_BROWSER = {
  ...CHROMIUM_OPTIONS,
  args: [...CHROMIUM_OPTIONS.args, "--disable-gpu-compositing"],
};
