/**
 * How tests and benchmarks start Chromium: WebGL without a graphics card, and sound without a click.
 * Without a card the page over the scene is put together by plain code: a third of the time of doing it as graphics.
 */
import { findChromium } from "../tools/chromium.mjs";

export const CHROMIUM_OPTIONS = {
  executablePath: findChromium(),
  args: [
    "--use-angle=swiftshader",
    "--enable-unsafe-swiftshader",
    "--disable-gpu-compositing",
    "--autoplay-policy=no-user-gesture-required",
  ],
};
