/** Runs the real, complete game inside a page test. Only `advance` and `drawFrames` move time forward. */
import "../app/game/core/scene/colour-management";
import "../app/main.css";
import "../app/game/all-files";
import { onWindowResize } from "../app/game/core/browser/viewport";
import { clock } from "../app/game/core/loop/clock";
import { SIMULATION_STEP_MS } from "../app/game/core/loop/frame-loop";
import { ops, wrap } from "../app/game/core/operations";
import { services } from "../app/game/core/services";
import { progress } from "../app/game/core/state/progress";
import { GRAPHICS_QUALITY_KEY, QUALITY_DEFAULT_KEY } from "../app/game/core/tables/constants";
import { dayId } from "../app/game/core/values/calendar";
import { seedRandom } from "../app/game/core/values/random";
import { claimGameSession } from "../app/game/online/account/claim-lease";
import { lease } from "../app/game/online/account/lease";
import { ACHIEVEMENTS } from "../app/game/progression/pilot/achievements.data";
import { startUp } from "../app/game/start-up";
import { CALENDAR_SHOWN_KEY } from "../app/game/ui/menus/login-calendar-dialog";
import html from "../app/index.html?raw";
import { skipDrawing } from "./skip-drawing";

const DAY_MS = 86_400_000;

export { advance } from "../app/game/core/loop/frame-loop";
export { lease };

/**
 * Starts the game; call it once per test file. Random numbers are seeded. By default a guest pilot is signed in, so
 * that runs can start, and nothing is drawn, to save time: tests that look at pixels need `drawn: true`. The guest
 * already has all achievements, because new ones would pay coins in the middle of a test.
 */
export async function openGame(seed = 1, { drawn = false, signedIn = true } = {}): Promise<void> {
  if (!drawn) skipDrawing();
  const markup = new DOMParser().parseFromString(html, "text/html");
  for (const element of markup.querySelectorAll("script, #dvBoot")) element.remove();
  document.body.replaceChildren(...markup.body.children);
  localStorage.setItem(GRAPHICS_QUALITY_KEY, "low");
  localStorage.setItem(QUALITY_DEFAULT_KEY, "1");
  localStorage.setItem(CALENDAR_SHOWN_KEY, dayId()); // otherwise it would open in the middle of a test
  seedRandom(seed);
  clock.hold();
  // Drawing would only slow down the sign-in.
  const { requestAnimationFrame } = window;
  window.requestAnimationFrame = () => 0;
  try {
    if (!startUp()) throw new Error("The game did not start.");
    if (signedIn) await signIn();
  } finally {
    window.requestAnimationFrame = requestAnimationFrame;
  }
  requestAnimationFrame((timestamp) => ops.animate(clock.frameTime(timestamp)));
  progress.live = { stats: {}, ach: Object.fromEntries(ACHIEVEMENTS.map(({ id }) => [id, 1])) };
  seedRandom(seed); // signing in has used some random numbers
}

/** Signs in a new guest and keeps a game session claimed, so that `ops.startGame()` starts immediately. */
async function signIn(): Promise<void> {
  wrap("releaseGameSession", "account", () => async () => {});
  if (!(await services.virizaOnlineProfile?.guest()) || !(await claimGameSession())) {
    throw new Error(document.getElementById("dvLoginStatus")?.textContent ?? "The sign-in failed.");
  }
  lease.lengthMs = DAY_MS;
  lease.expiresAt = Date.now() + DAY_MS; // otherwise the run would end if a busy machine doesn't renew it in time
}

/** Reports and perk cards ignore taps and presses while they appear. This ends that time. */
export function acceptTaps(): void {
  for (const animation of document.getAnimations()) {
    if (/^(ignore-taps|perk-in)$/.test((animation as CSSAnimation).animationName)) animation.finish();
  }
}

/**
 * Waits until the browser has laid out the page and told all resize observers. What they change can resize further
 * elements, whose observers follow in the next frame.
 */
export async function layoutSettled(): Promise<void> {
  for (let frame = 0; frame < 3; frame++) await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
}

/** Resizes the window and waits until the game has adapted to it. */
export async function resizeWindow(width: number, height: number): Promise<void> {
  const { page } = await import("vitest/browser"); // not at the top: the bots of `npm run curve` play without Vitest
  await page.viewport(width, height);
  onWindowResize();
  await layoutSettled();
}

/** Draws frames. As in normal play, each frame also runs one simulation step. */
export function drawFrames(count: number): void {
  for (let i = 0; i < count; i++) {
    clock.skip(SIMULATION_STEP_MS);
    ops.animate(clock.now());
  }
}
