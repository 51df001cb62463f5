/** Updates all ships each frame, also in pauses and menus. In the first seconds it also bakes the hulls in advance. */
import type { Group, Object3D } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { updateExhaust } from "./exhaust";
import { liveShips } from "./friendly-ship";
import { playerHull } from "./player-ship";
import { type ReactorState, updateReactors } from "./reactors";
import { nextScriptedPose } from "./scripted-moves";
import { poseHull } from "./ship-pose";
import { bakeNextHull } from "./ship-template";
import { updateTurret } from "./turret";
import { updateUpgrades } from "./upgrade-parts";

/** Frames between the baking of two hulls, so that it doesn't cause a stutter. */
const FRAMES_PER_HULL = 6;

let framesToNextHull = FRAMES_PER_HULL;
/** Duration of the current frame. */
let seconds = 0;

on("frame", (now, frameScale) => {
  seconds = Math.min(0.05, frameScale / 60);
  if (playerHull) {
    poseHull(playerHull, now, nextScriptedPose(seconds));
    updateTurret(playerHull, seconds);
    updateUpgrades(playerHull, stage.player.userData.hdShipHero, seconds);
  }
  liveShips.forEach(runEngines);
  updateExhaust(seconds);

  if (--framesToNextHull === 0 && bakeNextHull()) framesToNextHull = FRAMES_PER_HULL;
});

// Shots and effects may need the hull's position before the next frame.
on("shipBuilt", () => {
  if (playerHull) poseHull(playerHull, clock.now(), nextScriptedPose(0));
});

/** Updates a ship's engines, and forgets ships that have been removed from the scene. */
function runEngines(reactors: ReactorState, ship: Group): void {
  if (rootOf(ship) === stage.scene) {
    // A destroyed ship is invisible and has no flames.
    if (ship.parent?.visible) updateReactors(ship, reactors, seconds);
  } else if (!ship.parent?.parent) liveShips.delete(ship);
}

function rootOf(ship: Group): Object3D {
  let root: Object3D = ship;
  while (root.parent) root = root.parent;
  return root;
}
