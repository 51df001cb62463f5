/** The scripted moves of the player's hull: the launch at the start of a run, and a roll when a sector is won. */
import { Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { smoothstep } from "../../core/values/math";
import { random } from "../../core/values/random";
import { emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { engineColor } from "./ship-colours";

/** Duration of each move. */
const MOVE_MS = 900;
/** Delay between the last kill of a sector and the roll. */
const ROLL_DELAY_MS = 150;

/** What the moves add to the hull's pose. */
export interface ScriptedPose {
  /** In the units of the hull's parent. */
  rise: number;
  /** In world units. */
  forward: number;
  scale: number;
  pitch: number;
  roll: number;
  boost: number;
}

/** How much of the launch is left, 1 to 0. */
const launchLeft = (sinceLaunch: number) =>
  sinceLaunch < MOVE_MS ? 1 - smoothstep(Math.max(0, sinceLaunch / MOVE_MS)) : 0;
/** The hull's size at that point, as a share of its full size. */
const hullSize = (left: number) => 1 - 0.45 * left;

/** The pose at these times after the launch and after the start of the roll, in ms. */
export function scriptedPose(sinceLaunch: number, sinceRoll: number): ScriptedPose {
  const low = launchLeft(sinceLaunch);
  const turn = sinceRoll < MOVE_MS ? Math.max(0, sinceRoll / MOVE_MS) : 0;
  return {
    rise: -1.1 * low + 0.35 * Math.sin(turn * Math.PI),
    forward: 0.6 * low,
    scale: hullSize(low),
    pitch: -0.5 * low,
    roll: smoothstep(turn) * 2 * Math.PI,
    boost: 1.2 * low,
  };
}

/** Elapsed time of both moves, in ms. */
const elapsed = { launch: MOVE_MS, roll: MOVE_MS };
/** The hull's current size, as a share of its full size: it grows during the launch. */
export const currentHullSize = () => hullSize(launchLeft(elapsed.launch));
/** When each move last started; 0 = never. */
export const scriptedMoveTimes = { launchAt: 0, rollAt: 0 };
const REST = scriptedPose(MOVE_MS, MOVE_MS);

/** Advances the moves, unless a menu pauses the run, and returns the pose for this frame. */
export function nextScriptedPose(seconds: number): ScriptedPose {
  if (elapsed.launch >= MOVE_MS && elapsed.roll >= MOVE_MS) return REST;
  if (!run.menuPauseActive) {
    elapsed.launch += 1000 * seconds;
    elapsed.roll += 1000 * seconds;
  }
  return scriptedPose(elapsed.launch, elapsed.roll);
}

const below = new Vector3();

on("runStarted", () => {
  elapsed.launch = 0;
  scriptedMoveTimes.launchAt = clock.now();
  elapsed.roll = MOVE_MS;
  emitShockwave(below.copy(stage.player.position).setY(stage.player.position.y + 0.25), engineColor());
});

const confetti: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", size: 0.03, spin: 0.25, life: 40, additive: true };

on("sectorWon", () => {
  elapsed.roll = -ROLL_DELAY_MS;
  scriptedMoveTimes.rollAt = clock.now() + ROLL_DELAY_MS;
  const color = engineColor();
  const { x, y, z } = visibleShipPosition();
  emitGlowFlash({ x, y, z }, color, 1, 22);
  for (let i = 0; i < 26; i++) {
    const angle = random() * 2 * Math.PI;
    const speed = 0.04 + 0.06 * random();
    const turn = { rx: 2 * Math.PI * random(), ry: 2 * Math.PI * random() };
    const way = { vx: speed * Math.cos(angle), vy: 0.05 + 0.08 * random(), vz: speed * Math.sin(angle) };
    emitPuff(Object.assign(confetti, way, turn, { x, y, z, color: i % 3 === 0 ? 0xffd166 : color }));
  }
});
