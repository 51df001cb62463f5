/**
 * A real game inside a page test: the page's own markup, all rooms, and a held
 * clock that only `advance` and `drawFrames` move.
 */
import "../app/game/core/scene/colour-management";
import "../app/main.css";
import "../app/game/all-files";
import { clock } from "../app/game/core/loop/clock";
import { SIMULATION_STEP_MS } from "../app/game/core/loop/frame-loop";
import { ops, wrap } from "../app/game/core/operations";
import { services } from "../app/game/core/services";
import { progress } from "../app/game/core/state/progress";
import { GRAPHICS_QUALITY_KEY, QUALITY_DEFAULT_KEY } from "../app/game/core/tables/constants";
import { dayId } from "../app/game/core/values/calendar";
import { seedRandom } from "../app/game/core/values/random";
import { claimGameSession } from "../app/game/online/account/claim-lease";
import { ACHIEVEMENTS } from "../app/game/progression/pilot/achievements.data";
import { startUp } from "../app/game/start-up";
import { CALENDAR_SHOWN_KEY } from "../app/game/ui/menus/login-calendar-dialog";
import html from "../app/index.html?raw";
import { leaveUndrawn } from "./undrawn";

export { advance } from "../app/game/core/loop/frame-loop";
/** The pilot's right to fly. Whoever changes the date takes it along. */
export { lease } from "../app/game/online/account/state";

/**
 * Opens the game once in this test file's page. Chance is seeded, the clock stands.
 * A guest pilot is signed in, so that runs start.
 * The guest has all achievements: new ones would pay coins into every sum.
 * Without a graphics card pictures take most of a test's time: a test that looks at what is drawn asks for it.
 */
export async function openGame(seed = 1, { drawn = false, signedIn = true } = {}): Promise<void> {
  if (!drawn) leaveUndrawn();
  const markup = new DOMParser().parseFromString(html, "text/html");
  for (const element of markup.querySelectorAll("script, #dvBoot")) element.remove();
  document.body.replaceChildren(...markup.body.children);
  localStorage.setItem(GRAPHICS_QUALITY_KEY, "low");
  localStorage.setItem(QUALITY_DEFAULT_KEY, "1");
  localStorage.setItem(CALENDAR_SHOWN_KEY, dayId()); // it would open by itself in the middle of a test
  seedRandom(seed);
  clock.hold();
  // Drawing would only hold up the sign-in.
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
  seedRandom(seed); // signing in has drawn from it
}

/** Signs a new guest in, who keeps the right to fly, so that `ops.startGame()` starts at once. */
async function signIn(): Promise<void> {
  wrap("releaseGameSession", "account", () => async () => {});
  if (!(await services.virizaOnlineProfile?.guest()) || !(await claimGameSession())) {
    throw new Error(document.getElementById("dvLoginStatus")?.textContent ?? "Nobody could sign in.");
  }
}

/** Draws display frames one step's length apart; each runs one simulation step, as in play. */
export function drawFrames(count: number): void {
  for (let i = 0; i < count; i++) {
    clock.skip(SIMULATION_STEP_MS);
    ops.animate(clock.now());
  }
}
