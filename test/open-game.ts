/**
 * A real game inside a page test: the page's own markup, all rooms, and a held
 * clock that only `advance` and `drawFrames` move.
 */
import "../app/game/core/colour";
import "../app/main.css";
import "../app/game/rooms";
import { clock } from "../app/game/core/clock";
import { GRAPHICS_QUALITY_KEY, QUALITY_DEFAULT_KEY } from "../app/game/core/constants";
import { SIMULATION_STEP_MS } from "../app/game/core/frame-loop";
import { ops } from "../app/game/core/operations";
import { seedRandom } from "../app/game/core/random";
import { startUp } from "../app/game/core/start-up";
import html from "../app/index.html?raw";

export { advance } from "../app/game/core/frame-loop";

/**
 * Opens the game once in this test file's page. Chance is seeded, the clock stands.
 * Without a graphics card bloom and high quality make a frame many times as slow: only pictures ask for them.
 */
export function openGame(seed = 1, { bloom = false, quality = "low" } = {}): void {
  const markup = new DOMParser().parseFromString(html, "text/html");
  for (const script of markup.querySelectorAll("script")) script.remove();
  document.body.replaceChildren(...markup.body.children);
  localStorage.clear(); // test files share one browser
  localStorage.setItem(GRAPHICS_QUALITY_KEY, quality);
  localStorage.setItem(QUALITY_DEFAULT_KEY, "1");
  seedRandom(seed);
  clock.hold();
  Object.assign(window, { __virizaBloomForce: bloom });
  if (!startUp()) throw new Error("The game did not start.");
}

/** Draws display frames one step's length apart; each runs one simulation step, as in play. */
export function drawFrames(count: number): void {
  for (let i = 0; i < count; i++) {
    clock.skip(SIMULATION_STEP_MS);
    ops.animate(clock.now());
  }
}
