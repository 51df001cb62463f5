/**
 * Coins fly out of destroyed meteors and enemies, fall onto the deck and bounce once. This is the only source of coins.
 */

import type { Vector3Like } from "three";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { random } from "../../core/values/random";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { spawnCoin } from "./coins";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Set once it was decided whether it drops a coin. */
    __dropDone?: boolean;
  }
}

/** Units per second squared. */
const GRAVITY = 15;
const STEP = 1 / 60;
const BOSS_VALUE = 12;
/** Coins stay within this radius, where the ship can reach them. One out of reach would block a free slot. */
const MAX_RADIUS = 14.5;

on("runStep", () => {
  for (const coin of run.coins) if (coin.falling) fall(coin);
});

function fall(coin: CoinRecord): void {
  const { mesh, vel, landY } = coin;
  vel.y -= GRAVITY * STEP;
  mesh.position.addScaledVector(vel, STEP);
  const inwards = Math.min(1, MAX_RADIUS / Math.hypot(mesh.position.x, mesh.position.z));
  mesh.position.x *= inwards;
  mesh.position.z *= inwards;
  mesh.rotation.y += 9 * STEP;
  if (mesh.position.y > landY || vel.y >= 0) return;
  mesh.position.y = landY;
  if (coin.bounces === 0 && vel.y < -3) {
    coin.bounces = 1;
    vel.set(vel.x * 0.5, vel.y * -0.32, vel.z * 0.5);
    return;
  }
  coin.falling = false;
  const { x, z } = mesh.position;
  emitEnergyRing({ x, y: 0.12, z }, 0xffd34f, 0.22, 0.03);
}

/** A meteor's chance of dropping a coin. The route and the sector set `coinRate`. */
export function dropChance(coinRate: number): number {
  return Math.min(0.6, 0.3 * Math.max(0.6, coinRate));
}

function dropFrom(position: Vector3Like, isBoss = false): void {
  const chance = isBoss ? 1 : dropChance(getSectorModifier().coinRate || 1);
  if (random() < chance) spawnCoin({ from: position, value: isBoss ? BOSS_VALUE : undefined });
}

/** Spawns coins that fly out of an explosion, as far as the field has room. */
export function coinsFrom(position: Vector3Like, count = 1): void {
  for (let i = 0; i < count; i++) spawnCoin({ from: position });
}

on("meteorDestroyed", (meteor, ending) => {
  if (ending !== "shot" || meteor.__dropDone) return;
  meteor.__dropDone = true;
  dropFrom(meteor.mesh.position, meteor.isBoss);
});

declare module "../../core/services" {
  interface Services {
    virizaDrops: {
      /** Coins in the air. */
      falling(): number;
      /** Drops a meteor's coin, or not, by chance. */
      dropFrom(position: Vector3Like, isBoss?: boolean): void;
      /** Spawns this many coins at a place, as far as the field has room. */
      coinsFrom(position: Vector3Like, count?: number): void;
    };
  }
}

publish("virizaDrops", {
  falling: () => run.coins.filter((coin) => coin.falling).length,
  dropFrom,
  coinsFrom,
});
