/** Coins on the deck: how they spawn, are attracted and collected. */

import { Vector3, type Vector3Like } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { earnCoins, withCoinBonuses } from "../../core/state/earnings";
import { getHero } from "../../core/state/lookups";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import { jitter, random } from "../../core/values/random";
import { playCoinPickup } from "../../engine/audio/interface-sounds";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { createCoin } from "./coin-model";

declare module "../../core/state/records" {
  interface CoinRecord {
    /** Its worth before the player's bonuses. */
    value: number;
    /** Still in the air, where it can't be collected yet. */
    falling: boolean;
    /** The height at which it comes to rest. */
    landY: number;
    /** Velocity while it falls, in units per second. */
    vel: Vector3;
    bounces: number;
  }
}

/** The maximum number of coins at once, by graphics quality. */
const MAX_COINS = { low: 3, medium: 4, high: 5, cinematic: 4 };
/** The height above the deck at which a coin comes to rest. */
const REST_HEIGHT = 0.58;
const DEFAULT_VALUE = 4;
const SALVAGE_VALUE = 7;
const MAX_VALUE = 18;
/** When the field is full, some of the coins that can't spawn pay a little at once instead. */
const CREDIT_CHANCE = 0.16;
const CREDIT_GAP_MS = 2100;
/** Coins are larger than their model, so that they are easier to see, and easier to collect. */
const SCALE = 1.28;
const PICKUP_SCALE = 1.18;
const GOLD = 0xffd34f;

let lastCreditAt = Number.NEGATIVE_INFINITY;

/** Whether coins are currently worth more. */
const isSalvage = () =>
  run.activeRoute?.id === "salvage" ||
  getSectorModifier().id === "salvageRoute" ||
  run.currentDangerEvent?.id === "salvageWindow";

/** Removes the oldest coins above the maximum, and returns the maximum. */
function enforceLimit(): number {
  const max = MAX_COINS[ops.getGraphicsQuality()];
  while (run.coins.length > max) removeAndRetire(run.coins.shift() as CoinRecord);
  return max;
}

/** Removes surplus coins and reports how many are left. For the console. */
function fixVirizaCoinSpam(): {
  version: string;
  visibleCoins: number;
  maxVisibleCoins: number;
  minSpawnGapMs: number;
} {
  const maxVisibleCoins = enforceLimit();
  return { version: "coin-declutter-v2", visibleCoins: run.coins.length, maxVisibleCoins, minSpawnGapMs: 6200 };
}

/**
 * Spawns a coin that flies out of an explosion at `from`, and returns it. Returns undefined if the field is full, or
 * without a place: coins never appear out of nowhere.
 */
export function spawnCoin({ from, value }: { from?: Vector3Like; value?: number } = {}): CoinRecord | undefined {
  if (!from) return undefined;
  const salvage = isSalvage();
  if (run.coins.length >= enforceLimit()) {
    maybePayInstead(salvage ? 3 : 2);
    return undefined;
  }
  const mesh = createCoin();
  mesh.scale.setScalar(SCALE * (salvage ? 1.16 : 1.06));
  mesh.position.set(from.x, Math.max(REST_HEIGHT + 0.4, from.y), from.z);
  stage.scene.add(mesh);
  const worth = Math.floor(value || (salvage ? SALVAGE_VALUE : DEFAULT_VALUE));
  const coin: CoinRecord = {
    mesh,
    radius: 0.52 * PICKUP_SCALE,
    value: Math.min(MAX_VALUE, Math.max(1, worth)),
    falling: true,
    landY: REST_HEIGHT,
    vel: new Vector3(jitter(2.4), 3 + 2.5 * random(), jitter(2.4)),
    bounces: 0,
  };
  run.coins.push(coin);
  return coin;
}

function maybePayInstead(amount: number): void {
  const now = runNow();
  if (now - lastCreditAt < CREDIT_GAP_MS || random() > CREDIT_CHANCE) return;
  lastCreditAt = now;
  awardDirectCredits(amount);
}

/** Pays coins at once, with a burst of gold at `position`, and returns how many. */
export function awardDirectCredits(amount: number, position: Vector3Like = visibleShipPosition()): number {
  const credits = Math.max(0, Math.floor(Number(amount) || 0));
  if (credits === 0) return 0;
  earnCoins(credits);
  ops.updateHud();
  emitParticles(position, Math.min(12, 4 + credits), 0xffd166, true);
  return credits;
}

/** The collector drone pulls in what is beyond the magnet's range, at this many units per step. */
export const DRONE_PULL = 0.02;

export function updateCoins(): void {
  enforceLimit();
  const now = clock.now();
  const { magnetBonus = 0, collectorDrone } = ops.getRunModuleBonuses();
  const magnetRange = (getHero().ability.magnet ?? 0) + magnetBonus;
  const shipRadius = getHero().radius;
  const dronePull = collectorDrone ? DRONE_PULL : 0;
  for (let i = run.coins.length - 1; i >= 0; i--) {
    const coin = run.coins[i] as CoinRecord;
    if (!coin.falling) updateLandedCoin(coin, now, { magnetRange, dronePull, shipRadius });
  }
}

/** A coin on the deck spins and bobs until it is collected. The magnet or the drone pulls it to the ship. */
function updateLandedCoin(
  coin: CoinRecord,
  now: number,
  { magnetRange, dronePull, shipRadius }: Record<"magnetRange" | "dronePull" | "shipRadius", number>,
) {
  const { position, rotation } = coin.mesh;
  rotation.y += 0.025;
  position.y = coin.landY + 0.09 * Math.sin(0.0045 * now + position.x);
  if (run.isDown) return;
  const ship = stage.player.position;
  const distance = position.distanceTo(ship);
  if (distance < coin.radius + shipRadius) collect(coin);
  else {
    const share = distance < magnetRange ? 0.08 : dronePull / distance;
    position.x += share * (ship.x - position.x);
    position.z += share * (ship.z - position.z);
  }
}

function collect(coin: CoinRecord): void {
  run.coins = run.coins.filter((other) => other !== coin);
  removeAndRetire(coin);
  const bonus = 1 + (getHero().ability.coinBonus ?? 0) + (ops.getShipAbilityModifiers().coinBonus ?? 0);
  const gain = awardDirectCredits(Math.max(1, withCoinBonuses(coin.value * bonus)), coin.mesh.position);
  playCoinPickup();
  const seen = visibleShipPosition();
  emitParticles(seen, Math.min(16, 6 + gain), GOLD, true);
  emitGlowFlash(seen, GOLD, 0.62, 16);
}

exposeToConsole({ fixVirizaCoinSpam, awardDirectCredits, updateCoins, spawnCoin });
