/** What a dash leaves behind for a moment: the hull as light, where the ship was. */
import { after } from "../core/operations";
import { run } from "../core/run";
import { leaveAfterimage } from "../effects/afterimages";
import { effectsLevel } from "../effects/effects-level";
import { repeat } from "../effects/timed-effects";
import { engineColor } from "./ship-colours";

/** All in ms: how long a dash leaves images, one after how long, and how long each stays. */
const BURST_MS = 240;
const GAP_MS = 48;
const LIFE_MS = 320;
const OPACITY = 0.5;

after("tryDash", "dash-images", (dashed) => {
  if (!dashed || !run.gameRunning || effectsLevel() === 0) return;
  repeat(GAP_MS, BURST_MS, () => leaveAfterimage(engineColor(), OPACITY, LIFE_MS));
});
