/** Combat sounds. Events that happen at the same moment share one sound. */

import { exposeToConsole } from "../../core/console-names";
import type { EnemyRecord } from "../../core/state/records";
import { blast, enemyShot, hullHit } from "./combat-sounds.data";
import { audibleContext } from "./context";
import { playCached } from "./sound-cache";
import type { SoundLayer } from "./synth";
import { claimSound } from "./throttle";

/** Damage from which a hit sounds heavy. */
const HEAVY_HIT = 12;

/** A meteor hits the deck; power 1 is an ordinary meteor. */
export function playVirizaCrash(power?: number): void {
  playBlast(power);
}
/** A meteor is destroyed. */
export function playObstacleImpact(): void {
  playBlast(0.88);
}
/** An enemy explodes. */
export function playEnemyExplosionSound(isBoss = false): void {
  playBlast(isBoss ? 1.25 : 0.55, isBoss);
}

/** A boss has a throttle of its own, so other explosions never swallow its sound. */
function playBlast(power = 1, isBoss = false): void {
  const kind = isBoss ? "boss-blast" : "impact-blast";
  playThrottled(kind, isBoss ? 100 : 55, `${kind} ${power}`, () => blast(power, isBoss));
}

/** An enemy fires a volley. */
export function playEnemyLaserSound({ faction = "", isBoss }: EnemyRecord): void {
  playThrottled("enemy-shot", 52, `enemy-shot ${faction} ${isBoss}`, () => enemyShot(faction, isBoss));
}

/** The ship is hit. */
export function playArmorHitSound(amount: number): void {
  const isHeavy = amount >= HEAVY_HIT;
  playThrottled("armor-hit", 65, `armor-hit ${isHeavy}`, () => hullHit(isHeavy));
}

/** Plays a sound unless one of its kind started less than `gapMs` ago. Muted sounds don't count. */
function playThrottled(kind: string, gapMs: number, name: string, sound: () => SoundLayer[]): void {
  if (audibleContext() && claimSound(kind, gapMs)) playCached(name, sound);
}

exposeToConsole({
  playVirizaCrash,
  playObstacleImpact,
  playEnemyExplosionSound,
  playEnemyLaserSound,
  playArmorHitSound,
});
