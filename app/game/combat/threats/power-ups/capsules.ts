/** The capsules on the deck: who leaves them, how long they wait, and what taking one gives. */
import type { Vector3Like } from "three";
import { cssColour } from "../../../core/browser/css-colour";
import { isRunGoing } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { shipSeenAt } from "../../../core/scene/space";
import { services } from "../../../core/services";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { random, randomByWeight } from "../../../core/values/random";
import { playPitchDrop } from "../../../engine/audio/plain-sounds";
import { emitGlowFlash, emitShockwave } from "../../../engine/effects/emitters";
import { flash, sparks } from "../../../engine/effects/flashes";
import { BROUGHT } from "../coins";
import { fightTime, forgetAll, passStep, turnOn } from "./active";
import { POWER_UPS, type PowerUpId, type PowerUpRow, powerUp } from "./power-ups.data";

export interface Capsule {
  type: PowerUpId;
  x: number;
  z: number;
  /** In ms of the fight. */
  born: number;
}

const MOST = 3;
export const CAPSULE_LIFE = 12_000;
/** Within this circle no capsule is out of the ship's reach. */
const CIRCLE = 6;
const GRAB_REACH = 1.3;
/** A boss leaves two capsules, so far to each side. */
const ASIDE = 0.8;
const CHANCE = 0.13;
const ELITE_CHANCE = 0.3;
/** After so long without one, the next raider has one for certain. */
const LONGEST_WAIT = 90_000;

export let capsules: Capsule[] = [];
let lastDropAt = 0;

/** One by chance, each as often as its weight says. */
export function pickPowerUp(except?: PowerUpId): PowerUpId {
  return randomByWeight(POWER_UPS.filter(({ id }) => id !== except)).id;
}

export function dropCapsule(type: PowerUpId, { x, z }: Pick<Vector3Like, "x" | "z">): void {
  if (capsules.length >= MOST) return;
  const inwards = Math.min(1, CIRCLE / Math.hypot(x, z));
  const capsule: Capsule = { type, x: x * inwards, z: z * inwards, born: fightTime() };
  capsules.push(capsule);
  lastDropAt = fightTime();
  emitShockwave({ x: capsule.x, y: 0.3, z: capsule.z }, powerUp(type).color);
  playPitchDrop(520, 880, 0.18, 0.04, "triangle");
  services.virizaHints?.show("powerup");
}

on("enemyDestroyed", ({ isBoss, __elite, mesh }, ending) => {
  if (ending !== "shot" || !run.gameRunning) return;
  const { x, z } = mesh.position;
  if (isBoss) {
    const first = pickPowerUp();
    dropCapsule(first, { x: x - ASIDE, z });
    dropCapsule(pickPowerUp(first), { x: x + ASIDE, z });
  } else if (fightTime() - lastDropAt > LONGEST_WAIT || random() < (__elite ? ELITE_CHANCE : CHANCE)) {
    dropCapsule(pickPowerUp(), { x, z });
  }
});

on("runStep", () => {
  if (!isRunGoing() || !stage.player) return;
  passStep();
  const ship = stage.player.position;
  if (capsules.length === 0) return;
  const isBrought = Boolean(ops.getRunModuleBonuses().collectorDrone);
  for (const capsule of capsules) {
    const distance = Math.hypot(capsule.x - ship.x, capsule.z - ship.z);
    const isTaken = distance < GRAB_REACH;
    if (isBrought && !isTaken) {
      capsule.x += (BROUGHT * (ship.x - capsule.x)) / distance;
      capsule.z += (BROUGHT * (ship.z - capsule.z)) / distance;
    }
    if (!isTaken && fightTime() - capsule.born <= CAPSULE_LIFE) continue;
    capsules = capsules.filter((other) => other !== capsule);
    if (isTaken) grab(powerUp(capsule.type));
  }
});

function grab({ id, shout, color }: PowerUpRow): void {
  turnOn(id);
  const ship = shipSeenAt();
  ops.showPop("power-up", () => shout, 0, cssColour(color));
  emitGlowFlash(ship, color, 1.1, 20);
  flash(ship, color, 2.6, 300);
  sparks(ship, color, 14, 5.4);
  playPitchDrop(660, 1320, 0.2, 0.06, "triangle");
  services.virizaLive?.count("powerups", 1);
  ops.updateHud();
}

function clear(): void {
  capsules = [];
  lastDropAt = 0;
  forgetAll();
}

on("fieldCleared", clear);
on("runEnded", () => {
  clear();
});
