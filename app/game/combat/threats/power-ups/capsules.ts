/** Power-up capsules: when enemies drop them, how long they stay on the deck, and how they are collected. */
import type { Vector3Like } from "three";
import { cssColour } from "../../../core/browser/css-colour";
import { isCombatActive } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { visibleShipPosition } from "../../../core/scene/space";
import { services } from "../../../core/services";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { random, randomByWeight } from "../../../core/values/random";
import { playPitchDrop } from "../../../engine/audio/plain-sounds";
import { emitGlowFlash, emitShockwave } from "../../../engine/effects/emitters";
import { flash, sparks } from "../../../engine/effects/flashes";
import { DRONE_PULL } from "../coins";
import { countFightStep, fightTime, resetPowerUps, turnOn } from "./active";
import { POWER_UPS, type PowerUpId, type PowerUpRow, powerUp, powerUpColor } from "./power-ups.data";

export interface Capsule {
  type: PowerUpId;
  x: number;
  z: number;
  /** In fight time. */
  bornAt: number;
}

const MAX_CAPSULES = 3;
/** A capsule disappears after this many ms of fighting. */
export const CAPSULE_LIFE_MS = 12_000;
/** Capsules stay within this radius, where the ship can reach them. */
const MAX_RADIUS = 6;
const PICKUP_RADIUS = 1.3;
/** A boss drops two capsules, each this far to one side. */
const BOSS_DROP_OFFSET = 0.8;
/** The chance that a raider drops a capsule, and that an elite does. */
const CHANCE = 0.13;
const ELITE_CHANCE = 0.3;
/** After this long without a capsule the next raider always drops one. */
const MAX_WAIT_MS = 90_000;

export let capsules: Capsule[] = [];
let lastDropAt = 0;

/** Picks a random power-up by weight. */
export function pickPowerUp(except?: PowerUpId): PowerUpId {
  return randomByWeight(POWER_UPS.filter(({ id }) => id !== except)).id;
}

export function dropCapsule(type: PowerUpId, { x, z }: Pick<Vector3Like, "x" | "z">): void {
  if (capsules.length >= MAX_CAPSULES) return;
  const inwards = Math.min(1, MAX_RADIUS / Math.hypot(x, z));
  const capsule: Capsule = { type, x: x * inwards, z: z * inwards, bornAt: fightTime() };
  capsules.push(capsule);
  lastDropAt = fightTime();
  emitShockwave({ x: capsule.x, y: 0.3, z: capsule.z }, powerUpColor(powerUp(type)));
  playPitchDrop(520, 880, 0.18, 0.04, "triangle");
  services.virizaHints?.show("powerup");
}

on("enemyDestroyed", ({ isBoss, __elite, mesh }, ending) => {
  if (ending !== "shot" || !run.gameRunning) return;
  const { x, z } = mesh.position;
  if (isBoss) {
    const first = pickPowerUp();
    dropCapsule(first, { x: x - BOSS_DROP_OFFSET, z });
    dropCapsule(pickPowerUp(first), { x: x + BOSS_DROP_OFFSET, z });
  } else if (fightTime() - lastDropAt > MAX_WAIT_MS || random() < (__elite ? ELITE_CHANCE : CHANCE)) {
    dropCapsule(pickPowerUp(), { x, z });
  }
});

on("runStep", () => {
  if (!isCombatActive() || !stage.player) return;
  countFightStep();
  const ship = stage.player.position;
  if (capsules.length === 0) return;
  const hasDrone = Boolean(ops.getRunModuleBonuses().collectorDrone);
  for (const capsule of capsules) {
    const distance = Math.hypot(capsule.x - ship.x, capsule.z - ship.z);
    const isTaken = distance < PICKUP_RADIUS && !run.isDown;
    if (hasDrone && !isTaken && !run.isDown) {
      capsule.x += (DRONE_PULL * (ship.x - capsule.x)) / distance;
      capsule.z += (DRONE_PULL * (ship.z - capsule.z)) / distance;
    }
    if (!isTaken && fightTime() - capsule.bornAt <= CAPSULE_LIFE_MS) continue;
    capsules = capsules.filter((other) => other !== capsule);
    if (isTaken) collect(powerUp(capsule.type));
  }
});

function collect({ id, shout, color }: PowerUpRow): void {
  turnOn(id);
  const ship = visibleShipPosition();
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
  resetPowerUps();
}

on("fieldCleared", clear);
on("runEnded", clear);
