/** Poses the player's hull each frame: hovering, bank and pitch, the dodge move of a dash, and scripted moves. */
import type { Group } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitGlowFlash } from "../../engine/effects/emitters";
import { type FlightState, holdAttitudeUntil } from "../threats/flight-attitude";
import { type DodgePose, dodgeMove } from "./dodge-moves";
import { liveShips } from "./friendly-ship";
import type { ScriptedPose } from "./scripted-moves";
import { engineColor } from "./ship-colours";

/** How far the hull hovers above the ship's body. Purely visual. */
const HOVER_LIFT = 1.1;
const LEVEL: DodgePose = { roll: 0, pitch: 0, lungeX: 0, lungeZ: 0, stretch: 0, boost: 0 };

const dodge = { at: -Infinity, direction: { x: 0, z: 1 }, heroId: "scout" };

on("dashed", startDodge);

/** Starts the dodge move in the direction of flight, relative to the ship. */
function startDodge(): void {
  const { x, z } = run.playerVelocity;
  const speed = Math.hypot(x, z) || 1;
  const yaw = stage.player.rotation.y;
  dodge.at = clock.now();
  dodge.heroId = getHero().id;
  dodge.direction.x = (x * Math.cos(yaw) - z * Math.sin(yaw)) / speed;
  dodge.direction.z = (x * Math.sin(yaw) + z * Math.cos(yaw)) / speed;
  holdAttitudeUntil(dodge.at + dodgeMove(dodge.heroId).ms);

  emitGlowFlash(visibleShipPosition(), engineColor(), 0.8, 10);
}

/** Sets the hull's pose from scratch, so that other effects can add to it afterwards. */
export function poseHull(hull: Group, now: number, scripted: ScriptedPose): void {
  const state = liveShips.get(hull);
  if (!state) return;
  const flight = stage.player.userData.flight as FlightState | undefined;
  const move = dodgeMove(dodge.heroId);
  const age = now - dodge.at;
  const pose = age >= 0 && age < move.ms ? move.pose(age / move.ms, dodge.direction) : LEVEL;

  const pitch = (flight?.pitch ?? 0) + pose.pitch + scripted.pitch;
  hull.rotation.set(pitch, 0, (flight?.roll ?? 0) + pose.roll + scripted.roll, "YXZ");
  // The lunge is in world units.
  const parentScale = stage.player.scale.z;
  hull.position.set(
    pose.lungeX / parentScale,
    stage.playerBody.position.y + HOVER_LIFT + 0.05 * Math.sin(0.0021 * now) + scripted.rise,
    (pose.lungeZ + scripted.forward) / parentScale,
  );
  const thin = 1 - 0.35 * pose.stretch;
  hull.scale.set(thin, thin, 1 + pose.stretch).multiplyScalar(state.scale * scripted.scale);
  state.boost = Math.max(pose.boost, scripted.boost);
}
