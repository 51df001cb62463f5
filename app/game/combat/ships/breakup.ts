/**
 * When the hull fails while the carrier is still alive, the ship visibly breaks apart. Menus that would open during
 * that time are delayed until it is over.
 */
import type { Mesh } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { isHullLost, run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { jitter, random } from "../../core/values/random";
import { emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import { emitCinematicExplosion } from "../../engine/effects/explosion";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { HULL_FAILED } from "../threats/ship-damage";
import { playerHull } from "./player-ship";
import { engineColor, paintedColor } from "./ship-colours";

const BREAKUP_MS = 1250;

/** While `isPending`, menus are delayed. `endsAt` is set once the run is really over: other layers can prevent that. */
const breakup = { isPending: false, endsAt: Number.POSITIVE_INFINITY, isMenuWanted: false };

/** Ends the breakup and opens the menu if it was delayed. */
function finishBreakup(): void {
  const { isMenuWanted } = breakup;
  breakup.isPending = breakup.isMenuWanted = false;
  breakup.endsAt = Number.POSITIVE_INFINITY;
  if (isMenuWanted) ops.openMenu();
}

wrap("openMenu", "ship-breakup", (next) => () => {
  if (breakup.isPending) breakup.isMenuWanted = true;
  else next();
});

wrap("gameOver", "ship-breakup", (next) => (...args) => {
  const isLost = isHullLost() && !isTraining();
  breakup.isPending = isLost;
  try {
    return next(...args);
  } finally {
    if (isLost && !run.gameRunning) {
      breakup.endsAt = clock.now() + BREAKUP_MS;
      breakApart();
      showCause(args[0]);
    } else {
      finishBreakup();
    }
  }
});

function showCause(cause = HULL_FAILED): void {
  ops.showBanner({
    id: "shipBreakup",
    about: "danger",
    title: HULL_FAILED,
    text: cause === HULL_FAILED ? "" : cause,
    color: "var(--danger)",
    ms: BREAKUP_MS,
  });
}

on("frame", (now) => {
  if (breakup.isPending && now >= breakup.endsAt) finishBreakup();
});

on("runStarted", () => {
  Object.assign(breakup, { isPending: false, isMenuWanted: false });
});

const debris: PuffRequest = { x: 0, y: 0, z: 0, opacity: 1 };
const spark: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  shape: "box",
  sx: 0.02,
  sy: 0.02,
  sz: 0.12,
  spin: 0.3,
  life: 26,
  opacity: 1,
  additive: true,
};
const smoke: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  vy: 0.015,
  size: 0.16,
  growth: 0.04,
  life: 70,
  opacity: 0.55,
  color: 0x1e1c1c,
};

function breakApart(): void {
  if (!playerHull) return;
  const { x, y, z } = visibleShipPosition();
  const accent = engineColor();
  emitGlowFlash({ x, y, z }, 0xffb347, 1.6, 26);
  emitShockwave({ x, y, z }, 0xff7a2a);
  emitCinematicExplosion({ x, y, z }, 0xff7a2a, accent);
  shakeCamera(0.5);
  for (let i = 0; i < 22; i++) {
    setRandomMotion(debris, 0.03 + 0.09 * random(), 0.05 + 0.12 * random());
    debris.shape = i % 3 === 0 ? "tetra" : "box";
    debris.sx = 0.05 + 0.09 * random();
    debris.sy = 0.02 + 0.04 * random();
    debris.sz = 0.05 + 0.12 * random();
    debris.spin = 0.18 + 0.25 * random();
    debris.life = 70 + 30 * random();
    debris.color = i % 4 === 0 ? 0x2a313d : hullColor();
    emitPuff(Object.assign(debris, { x, y, z }));
  }
  for (let i = 0; i < 30; i++) {
    setRandomMotion(spark, 0.05 + 0.14 * random(), 0.1 * random());
    spark.color = i % 2 ? 0xffd27a : accent;
    emitPuff(Object.assign(spark, { x, y, z }));
  }
  for (let i = 0; i < 10; i++) {
    smoke.vx = jitter(0.02);
    smoke.vz = jitter(0.02);
    emitPuff(Object.assign(smoke, { x: x + jitter(0.4), y, z: z + jitter(0.4) }));
  }
  stage.player.visible = false;
}

/** Gives a particle a random direction and rotation. */
function setRandomMotion(piece: PuffRequest, speed: number, rise: number): void {
  const angle = random() * 2 * Math.PI;
  piece.vx = speed * Math.cos(angle);
  piece.vy = rise;
  piece.vz = speed * Math.sin(angle);
  piece.rx = 2 * Math.PI * random();
  piece.ry = 2 * Math.PI * random();
}

/** The hull's main colour. */
function hullColor(): number {
  const frame = playerHull?.children.find((part) => part.userData.shipColorPart === "frame") as Mesh | undefined;
  return paintedColor("frame") ?? frame?.userData.hdOriginalColor ?? 0xd8dee8;
}

/** Whether the ship is breaking apart. The HUD then hides all other messages. */
export const isBreakingUp = () => breakup.isPending;

/** How long screens about the end of the run should wait for the breakup, in ms. */
export const menuDelay = (): number => (breakup.isPending ? BREAKUP_MS : 0);
