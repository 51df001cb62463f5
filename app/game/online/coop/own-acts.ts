/** What the pilot's ship does, for the others to see. One that is down does nothing. */

import { runNow } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { tellSquad } from "./shared-sky";
import { rounded } from "./world-events";

/** The others see no more than one shot in so many ms. */
const SHOT_GAP_MS = 140;

let shownAt = 0;

wrap("spawnProjectile", "coop", (next) => (target, ...rest) => {
  const shot = next(target, ...rest);
  const now = runNow();
  if (now - shownAt > SHOT_GAP_MS && ops.isInCompany()) {
    shownAt = now;
    const { x, y, z } = target.mesh.position;
    tellSquad(["f", "s", rounded(x), rounded(y), rounded(z), ""]);
  }
  return shot;
});

wrap("activateVirizaShipAbility", "coop", (next) => (now) => {
  const isFired = !run.isDown && next(now);
  if (isFired) tellSquad(["f", "a", 0, 0, 0, progress.hero]);
  return isFired;
});

wrap("tryDash", "coop", (next) => (now, direction) => {
  const hasDashed = !run.isDown && next(now, direction);
  if (hasDashed) tellSquad(["f", "d", 0, 0, 0, ""]);
  return hasDashed;
});
