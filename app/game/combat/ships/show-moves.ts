/** What the pilot's hull does on its great moments: it rises from the deck when a run begins, and rolls when a sector is cleared. */
import { Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { shipSeenAt } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { random } from "../../core/values/random";
import { ease } from "../../core/values/rounding";
import { emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { engineColor } from "./ship-colours";

/** Both last this long, in ms. */
const SHOW_MS = 900;
/** From a sector's end to the roll. */
const ROLL_DELAY_MS = 150;

/** What the moves add to a hull's pose. */
export interface ShowPose {
  /** In the units of the hull's parent. */
  rise: number;
  /** In world units, along the nose. */
  forward: number;
  scale: number;
  pitch: number;
  roll: number;
  boost: number;
}

/** The hull's pose so long after a start and after the beginning of a roll, in ms. */
export function showPose(sinceLaunch: number, sinceRoll: number): ShowPose {
  const low = sinceLaunch < SHOW_MS ? 1 - ease(Math.max(0, sinceLaunch / SHOW_MS)) : 0;
  const turn = sinceRoll < SHOW_MS ? Math.max(0, sinceRoll / SHOW_MS) : 0;
  return {
    rise: -1.1 * low + 0.35 * Math.sin(turn * Math.PI),
    forward: 0.6 * low,
    scale: 1 - 0.45 * low,
    pitch: -0.5 * low,
    roll: ease(turn) * 2 * Math.PI,
    boost: 1.2 * low,
  };
}

/** Milliseconds of both moves so far. */
const since = { launch: SHOW_MS, roll: SHOW_MS };
/** When the last of each began; 0 = there was none. */
export const showTimes = { launchAt: 0, rollAt: 0 };
const REST = showPose(SHOW_MS, SHOW_MS);

/** The pose of this frame. The moves wait while a menu holds the run. */
export function nextShowPose(seconds: number): ShowPose {
  if (since.launch >= SHOW_MS && since.roll >= SHOW_MS) return REST;
  if (!run.menuPauseActive) {
    since.launch += 1000 * seconds;
    since.roll += 1000 * seconds;
  }
  return showPose(since.launch, since.roll);
}

const below = new Vector3();

on("runStarted", () => {
  since.launch = 0;
  showTimes.launchAt = clock.now();
  since.roll = SHOW_MS;
  emitShockwave(below.copy(stage.player.position).setY(stage.player.position.y + 0.25), engineColor());
});

const confetti: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", size: 0.03, spin: 0.25, life: 40, additive: true };

on("sectorCleared", () => {
  // A boss that is still owed has kept the sector closed.
  if (run.levelPauseUntil === 0) return;
  since.roll = -ROLL_DELAY_MS;
  showTimes.rollAt = clock.now() + ROLL_DELAY_MS;
  const color = engineColor();
  const { x, y, z } = shipSeenAt();
  emitGlowFlash({ x, y, z }, color, 1, 22);
  for (let i = 0; i < 26; i++) {
    const angle = random() * 2 * Math.PI;
    const speed = 0.04 + 0.06 * random();
    const turn = { rx: 2 * Math.PI * random(), ry: 2 * Math.PI * random() };
    const way = { vx: speed * Math.cos(angle), vy: 0.05 + 0.08 * random(), vz: speed * Math.sin(angle) };
    emitPuff(Object.assign(confetti, way, turn, { x, y, z, color: i % 3 === 0 ? 0xffd166 : color }));
  }
});
