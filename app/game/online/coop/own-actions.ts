/** Sends the pilot's shots, abilities and dodges to the teammates' pages. A downed ship has neither abilities nor dodges. */

import { runNow } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { sendToSquad } from "./shared-meteors";
import { rounded } from "./world-events";

/** Faster guns only send some of their shots. */
const SHOT_INTERVAL_MS = 140;

let shotSentAt = 0;

wrap("spawnProjectile", "coop", (next) => (target, ...rest) => {
  const shot = next(target, ...rest);
  const now = runNow();
  if (now - shotSentAt > SHOT_INTERVAL_MS && ops.isFlyingWithSquad()) {
    shotSentAt = now;
    const { x, y, z } = target.mesh.position;
    sendToSquad(["f", "s", rounded(x), rounded(y), rounded(z), ""]);
  }
  return shot;
});

wrap("activateVirizaShipAbility", "coop", (next) => (now) => {
  const wasActivated = !run.isDown && next(now);
  if (wasActivated) sendToSquad(["f", "a", 0, 0, 0, progress.hero]);
  return wasActivated;
});

wrap("tryDash", "coop", (next) => (now, direction) => {
  const hasDashed = !run.isDown && next(now, direction);
  if (hasDashed) sendToSquad(["f", "d", 0, 0, 0, ""]);
  return hasDashed;
});
