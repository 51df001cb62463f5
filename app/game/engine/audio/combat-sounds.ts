/** The sounds of the fight. Events at the same moment share one sound. */
import { define } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { blast, enemyShot, hullHit } from "./combat-sounds.data";
import { audibleContext } from "./context";
import { playKept } from "./kept-sounds";
import type { Layer } from "./layers";
import { mayPlay } from "./throttle";

/** Damage that is heard as a heavy hit. */
const HEAVY_HIT = 12;

declare module "../../core/operations" {
  interface Operations {
    /** A meteor is gone. */
    playObstacleImpact(type: string): void;
    /** A meteor strikes; 1 is an ordinary one. */
    playVirizaCrash(power?: number): void;
    /** An enemy fires a volley. */
    playEnemyLaserSound(enemy: EnemyRecord): void;
    /** An enemy breaks apart. */
    playEnemyExplosionSound(isBoss?: boolean): void;
    /** The ship is hit. */
    playArmorHitSound(amount: number): void;
  }
}

define("playVirizaCrash", (power) => playBlast(power));
define("playObstacleImpact", () => playBlast(0.88));
define("playEnemyExplosionSound", (isBoss = false) => playBlast(isBoss ? 1.25 : 0.55, isBoss));

/** A boss is heard over whatever else breaks. */
function playBlast(power = 1, isBoss = false): void {
  const kind = isBoss ? "boss-blast" : "impact-blast";
  playApart(kind, isBoss ? 100 : 55, `${kind} ${power}`, () => blast(power, isBoss));
}

define("playEnemyLaserSound", ({ faction = "", isBoss }) =>
  playApart("enemy-shot", 52, `enemy-shot ${faction} ${isBoss}`, () => enemyShot(faction, isBoss)),
);

define("playArmorHitSound", (amount) => {
  const isHeavy = amount >= HEAVY_HIT;
  playApart("armor-hit", 65, `armor-hit ${isHeavy}`, () => hullHit(isHeavy));
});

/** Plays a sound unless one of its kind has just begun. What can't be heard does not count. */
function playApart(kind: string, gapMs: number, name: string, sound: () => Layer[]): void {
  if (audibleContext() && mayPlay(kind, gapMs)) playKept(name, sound);
}
