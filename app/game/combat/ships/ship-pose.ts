/** Poses the pilot's hull in every frame: hover, bank and nose from the flight, the move of a dash, and what great moments add. */
import type { Group } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { shipSeenAt } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitGlowFlash } from "../../engine/effects/emitters";
import { type DodgePose, dodgeMove } from "./dodge-moves";
import { type FlightState, holdAttitudeUntil } from "./flight-attitude";
import { liveShips } from "./own-ship";
import { engineColor } from "./ship-colours";
import type { ShowPose } from "./show-moves";

/** The hull flies this much above the ship's body, as a look only. */
const HOVER_LIFT = 1.1;
const LEVEL: DodgePose = { roll: 0, pitch: 0, lungeX: 0, lungeZ: 0, stretch: 0, boost: 0 };

const dodge = { at: -Infinity, direction: { x: 0, z: 1 }, heroId: "scout" };

on("dashed", () => {
  startDodge();
});

/** The hull throws itself along the ship's way, seen from the ship. */
function startDodge(): void {
  const { x, z } = run.playerVelocity;
  const speed = Math.hypot(x, z) || 1;
  const yaw = stage.player.rotation.y;
  dodge.at = clock.now();
  dodge.heroId = getHero().id;
  dodge.direction.x = (x * Math.cos(yaw) - z * Math.sin(yaw)) / speed;
  dodge.direction.z = (x * Math.sin(yaw) + z * Math.cos(yaw)) / speed;
  holdAttitudeUntil(dodge.at + dodgeMove(dodge.heroId).ms);

  emitGlowFlash(shipSeenAt(), engineColor(), 0.8, 10);
}

/** Sets the hull's pose afresh, so that later looks can add to it. */
export function poseHull(hull: Group, now: number, show: ShowPose): void {
  const state = liveShips.get(hull);
  if (!state) return;
  const flight = stage.player.userData.flight as FlightState | undefined;
  const move = dodgeMove(dodge.heroId);
  const age = now - dodge.at;
  const pose = age >= 0 && age < move.ms ? move.pose(age / move.ms, dodge.direction) : LEVEL;

  const pitch = (flight?.pitch ?? 0) + pose.pitch + show.pitch;
  hull.rotation.set(pitch, 0, (flight?.roll ?? 0) + pose.roll + show.roll, "YXZ");
  // The lunge is meant in world units.
  const parentScale = stage.player.scale.z;
  hull.position.set(
    pose.lungeX / parentScale,
    stage.playerBody.position.y + HOVER_LIFT + 0.05 * Math.sin(0.0021 * now) + show.rise,
    (pose.lungeZ + show.forward) / parentScale,
  );
  const thin = 1 - 0.35 * pose.stretch;
  hull.scale.set(thin, thin, 1 + pose.stretch).multiplyScalar(state.scale * show.scale);
  state.boost = Math.max(pose.boost, show.boost);
}
