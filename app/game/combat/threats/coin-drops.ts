/** Coins spring from what bursts, fall onto the deck, bounce once and lie there. Nothing else brings a coin. */
import type { Vector3Like } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { spawnCoin } from "./coins";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Its coin has been rolled for. */
    __dropDone?: boolean;
  }
}

/** Units per second squared. */
const GRAVITY = 15;
const STEP = 1 / 60;
const BOSS_VALUE = 12;
/** Within this circle no coin is out of the ship's reach: one that nobody can take would keep others away. */
const CIRCLE = 14.5;

on("runStep", () => {
  for (const coin of run.coins) if (coin.falling) fall(coin);
});

function fall(coin: CoinRecord): void {
  const { mesh, vel, landY } = coin;
  vel.y -= GRAVITY * STEP;
  mesh.position.addScaledVector(vel, STEP);
  const inwards = Math.min(1, CIRCLE / Math.hypot(mesh.position.x, mesh.position.z));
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

/** How often a meteor drops a coin, by what the route and the sector make of coins. */
export function dropChance(coinRate: number): number {
  return Math.min(0.6, 0.3 * Math.max(0.6, coinRate));
}

function dropFrom(position: Vector3Like, isBoss = false): void {
  const chance = isBoss ? 1 : dropChance(ops.getSectorModifier().coinRate || 1);
  if (random() < chance) spawnCoin({ from: position, value: isBoss ? BOSS_VALUE : undefined });
}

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
      /** Rolls for a meteor's coin. */
      dropFrom(position: Vector3Like, isBoss?: boolean): void;
      /** Asks for so many coins that spring from a place. */
      coinsFrom(position: Vector3Like, count?: number): void;
    };
  }
}

publish("virizaDrops", {
  falling: () => run.coins.filter((coin) => coin.falling).length,
  dropFrom,
  coinsFrom,
});
