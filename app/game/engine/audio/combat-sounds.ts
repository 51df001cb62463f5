/** The sounds of the fight. Events at the same moment share one sound. */

import { exposeToConsole } from "../../core/console-names";
import type { EnemyRecord } from "../../core/state/records";
import { blast, enemyShot, hullHit } from "./combat-sounds.data";
import { audibleContext } from "./context";
import { playKept } from "./kept-sounds";
import type { Layer } from "./layers";
import { mayPlay } from "./throttle";

/** Damage that is heard as a heavy hit. */
const HEAVY_HIT = 12;

/** A meteor strikes; 1 is an ordinary one. */
export function playVirizaCrash(power?: number): void {
  playBlast(power);
}
/** A meteor is gone. */
export function playObstacleImpact(): void {
  playBlast(0.88);
}
/** An enemy breaks apart. */
export function playEnemyExplosionSound(isBoss = false): void {
  playBlast(isBoss ? 1.25 : 0.55, isBoss);
}

/** A boss is heard over whatever else breaks. */
function playBlast(power = 1, isBoss = false): void {
  const kind = isBoss ? "boss-blast" : "impact-blast";
  playApart(kind, isBoss ? 100 : 55, `${kind} ${power}`, () => blast(power, isBoss));
}

/** An enemy fires a volley. */
export function playEnemyLaserSound({ faction = "", isBoss }: EnemyRecord): void {
  playApart("enemy-shot", 52, `enemy-shot ${faction} ${isBoss}`, () => enemyShot(faction, isBoss));
}

/** The ship is hit. */
export function playArmorHitSound(amount: number): void {
  const isHeavy = amount >= HEAVY_HIT;
  playApart("armor-hit", 65, `armor-hit ${isHeavy}`, () => hullHit(isHeavy));
}

/** Plays a sound unless one of its kind has just begun. What can't be heard does not count. */
function playApart(kind: string, gapMs: number, name: string, sound: () => Layer[]): void {
  if (audibleContext() && mayPlay(kind, gapMs)) playKept(name, sound);
}

exposeToConsole({
  playVirizaCrash,
  playObstacleImpact,
  playEnemyExplosionSound,
  playEnemyLaserSound,
  playArmorHitSound,
});
