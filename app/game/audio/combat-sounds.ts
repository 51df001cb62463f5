/** The sounds of the fight. Events at the same moment share one sound. */
import { define } from "../core/operations";
import type { EnemyRecord } from "../core/records";
import { blast, enemyShot, hullHit } from "./combat-sounds.data";
import { audibleContext } from "./context";
import { playEffect } from "./plain-sounds";
import { mayPlay } from "./throttle";

declare module "../core/operations" {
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
define("playEnemyExplosionSound", (isBoss = false) => (isBoss ? playBlast(1.25, true) : playBlast(0.55)));

/** A boss is heard over whatever else breaks. */
function playBlast(power?: number, isBoss = false): void {
  const allowed = audibleContext() && (isBoss ? mayPlay("boss-blast", 100) : mayPlay("impact-blast", 55));
  if (allowed) playEffect(blast(power, isBoss));
}

define("playEnemyLaserSound", (enemy) => {
  if (audibleContext() && mayPlay("enemy-shot", 52)) playEffect(enemyShot(enemy.faction, enemy.isBoss));
});

define("playArmorHitSound", (amount) => {
  if (audibleContext() && mayPlay("armor-hit", 65)) playEffect(hullHit(amount));
});
