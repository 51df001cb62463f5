/** Coins on the deck: few at a time, worth flying for, and paid once. */

import { Vector3, type Vector3Like } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { earnCoins, withCoinBonuses } from "../../core/state/earnings";
import { getHero } from "../../core/state/lookups";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { jitter, random } from "../../core/values/random";
import { playCoinPickup } from "../../engine/audio/interface-sounds";
import { addCoinLook } from "../../engine/effects/coin-looks";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { createCoin } from "./coin-model";

declare module "../../core/state/records" {
  interface CoinRecord {
    /** What it pays before the pilot's bonuses. */
    value: number;
    /** Still in the air: nobody can take it. */
    falling: boolean;
    /** Height at which it comes to rest. */
    landY: number;
    /** Units per second while it falls. */
    vel: Vector3;
    bounces: number;
  }
}

/** Most coins on the field. */
const MOST = { low: 3, medium: 4, high: 5, cinematic: 4 };
/** Height at which a coin comes to rest. */
const REST = 0.58;
const USUAL_VALUE = 4;
const SALVAGE_VALUE = 7;
const HIGHEST_VALUE = 18;
/** Where the field is full, a coin now and then pays a little at once instead. */
const CREDIT_CHANCE = 0.16;
const CREDIT_GAP = 2100;
const GOLD = 0xffd34f;

let lastCreditAt = Number.NEGATIVE_INFINITY;

/** Whether coins are worth more here and now. */
const isSalvage = () =>
  run.activeRoute?.id === "salvage" ||
  ops.getSectorModifier().id === "salvageRoute" ||
  run.currentDangerEvent?.id === "salvageWindow";

/** Takes the oldest coins away until there is room for so many more. */
function keepToLimit(): number {
  const most = MOST[ops.getGraphicsQuality()];
  while (run.coins.length > most) removeAndRetire(run.coins.shift() as CoinRecord);
  return most;
}

/** Keeps the coins to their limit, and says how many there are. */
export function fixVirizaCoinSpam(): {
  version: string;
  visibleCoins: number;
  maxVisibleCoins: number;
  minSpawnGapMs: number;
} {
  const maxVisibleCoins = keepToLimit();
  return { version: "coin-declutter-v2", visibleCoins: run.coins.length, maxVisibleCoins, minSpawnGapMs: 6200 };
}

/**
 * Asks for one coin and returns it; it may be refused. It springs `from` where something has just burst: without
 * such a place there is none.
 */
export function spawnCoin({ from, value }: { from?: Vector3Like; value?: number } = {}): CoinRecord | undefined {
  if (!from) return undefined;
  const salvage = isSalvage();
  if (run.coins.length >= keepToLimit()) {
    payInstead(salvage ? 3 : 2);
    return undefined;
  }
  const mesh = createCoin();
  mesh.scale.setScalar(salvage ? 1.16 : 1.06);
  mesh.position.set(from.x, Math.max(REST + 0.4, from.y), from.z);
  stage.scene.add(mesh);
  const worth = Math.floor(value || (salvage ? SALVAGE_VALUE : USUAL_VALUE));
  const coin: CoinRecord = {
    mesh,
    radius: 0.52,
    value: Math.min(HIGHEST_VALUE, Math.max(1, worth)),
    falling: true,
    landY: REST,
    vel: new Vector3(jitter(2.4), 3 + 2.5 * random(), jitter(2.4)),
    bounces: 0,
  };
  addCoinLook(coin);
  run.coins.push(coin);
  return coin;
}

function payInstead(amount: number): void {
  const now = runNow();
  if (now - lastCreditAt < CREDIT_GAP || random() > CREDIT_CHANCE) return;
  lastCreditAt = now;
  awardDirectCredits(amount);
}

/** Pays coins at once, with a burst of gold at a place or at the ship; answers how many. */
export function awardDirectCredits(amount: number, position: Vector3Like = shipSeenAt()): number {
  const credits = Math.max(0, Math.floor(Number(amount) || 0));
  if (credits === 0) return 0;
  earnCoins(credits);
  ops.updateHud();
  emitParticles(position, Math.min(12, 4 + credits), 0xffd166, true);
  return credits;
}

/** A collector drone brings what lies beyond a magnet's reach, so far in one step. */
export const BROUGHT = 0.02;

/** One step of all coins on the deck. */
export function updateCoins(): void {
  keepToLimit();
  const now = clock.now();
  const { magnetBonus = 0, collectorDrone } = ops.getRunModuleBonuses();
  const pull = (getHero().ability.magnet ?? 0) + magnetBonus;
  const reach = getHero().radius;
  const brought = collectorDrone ? BROUGHT : 0;
  for (let i = run.coins.length - 1; i >= 0; i--) {
    const coin = run.coins[i] as CoinRecord;
    if (!coin.falling) waitOnDeck(coin, now, { pull, brought, reach });
  }
}

/** It turns and bobs, comes to a magnet or with a drone, and is taken by the ship that flies over it. */
function waitOnDeck(
  coin: CoinRecord,
  now: number,
  { pull, brought, reach }: Record<"pull" | "brought" | "reach", number>,
) {
  const { position, rotation } = coin.mesh;
  rotation.y += 0.025;
  position.y = coin.landY + 0.09 * Math.sin(0.0045 * now + position.x);
  const ship = stage.player.position;
  const away = position.distanceTo(ship);
  if (away < coin.radius + reach) collect(coin);
  else {
    const share = away < pull ? 0.08 : brought / away;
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
  const seen = shipSeenAt();
  emitParticles(seen, Math.min(16, 6 + gain), GOLD, true);
  emitGlowFlash(seen, GOLD, 0.62, 16);
}

exposeToConsole({ fixVirizaCoinSpam, awardDirectCredits, updateCoins, spawnCoin });
