/** What ships do in every drawn frame, in runs, pauses and menus; and the hulls that are baked behind the first pictures. */
import type { Group, Object3D } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { liveShips } from "./own-ship";
import { playerHull } from "./player-ship";
import { ageExhaust, type ReactorState, updateReactors } from "./reactors";
import { poseHull } from "./ship-pose";
import { bakeNextHull } from "./ship-template";
import { nextShowPose } from "./show-moves";
import { updateTurret } from "./turret";
import { updateUpgrades } from "./upgrade-parts";

/** Frames from one hull's baking to the next, so that no frame carries two. */
const FRAMES_PER_HULL = 6;

let framesToNextHull = FRAMES_PER_HULL;
/** Length of the present frame. */
let seconds = 0;

on("frame", (now, frameScale) => {
  seconds = Math.min(0.05, frameScale / 60);
  if (playerHull) {
    poseHull(playerHull, now, nextShowPose(seconds));
    updateTurret(playerHull, seconds);
    updateUpgrades(playerHull, stage.player.userData.hdShipHero, seconds);
  }
  liveShips.forEach(runEngines);
  ageExhaust(seconds);

  if (--framesToNextHull === 0 && bakeNextHull()) framesToNextHull = FRAMES_PER_HULL;
});

// What fires or flies from the hull before the next frame needs its place.
on("shipBuilt", () => {
  if (playerHull) poseHull(playerHull, clock.now(), nextShowPose(0));
});

/** A ship that has left the scene with its holder does not come back. */
function runEngines(reactors: ReactorState, ship: Group): void {
  if (rootOf(ship) === stage.scene) {
    // A ship that has broken up burns no more.
    if (ship.parent?.visible) updateReactors(ship, reactors, seconds);
  } else if (!ship.parent?.parent) liveShips.delete(ship);
}

function rootOf(ship: Group): Object3D {
  let root: Object3D = ship;
  while (root.parent) root = root.parent;
  return root;
}
