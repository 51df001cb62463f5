/** Applies the balance curves of the current sector to waves, meteors, enemies, damage taken and boss volleys. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { baseEnemyHealth } from "../../combat/threats/raiders/arrival";
import { after, define, ops, wrap } from "../../core/operations";
import type { EnemyRecord, VirizaRecord, WavePlan } from "../../core/state/records";
import { currentSector, run } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { randomBetween } from "../../core/values/random";
import { currentAssist } from "./catch-up";
import {
  bossCooldownRange,
  bossHealthFor,
  damageScaleFor,
  enemyHealthFor,
  virizaStatsFor,
  wavePlanFor,
} from "./curves";

/** With this many boss shots in flight, the next volley is delayed. */
const MAX_BOSS_SHOTS = 18;
const VOLLEY_DELAY_MS = 420;

declare module "../../core/operations" {
  interface Operations {
    /** How many meteors and enemies the current wave has. */
    getWavePlan(): WavePlan;
  }
}

define("getWavePlan", () =>
  wavePlanFor(currentSector(), run.waveIndex, run.tutorialMode, run.activeRoute?.id === "elite"),
);

after("spawnObstacle", "sector-strength", (meteor) => {
  if (meteor) scaleMeteor(meteor);
});

function scaleMeteor(meteor: VirizaRecord): void {
  const special = meteor.specialVirizaProfile ?? null;
  const { levelIndex, waveIndex } = ops.getMeteorSector();
  const sector = levelIndex + 1;
  const stats = virizaStatsFor(sector, waveIndex, run.tutorialMode, special, currentAssist(sector));
  const shear = run.currentDangerEvent?.id === "gravityShear" ? 0.94 : 1;
  meteor.health = meteor.maxHealth = stats.health;
  meteor.speed = stats.speed * shear * randomBetween(0.88, 1.08);
  updateVirizaHealthBar(meteor);
}

after("spawnEnemyShip", "sector-strength", (enemy) => {
  if (enemy) scaleEnemy(enemy);
});

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** Its health has been scaled to the sector already. */
    __virizaCurveScaled?: boolean;
    /** The weekly operation is setting its health, which must not be scaled meanwhile. */
    __weeklyMirror?: boolean;
  }
}

/** Scales an enemy's health to the sector. Bonuses from its role and the route keep their proportion. */
function scaleEnemy(enemy: EnemyRecord): void {
  if (enemy.__virizaCurveScaled || enemy.__weeklyMirror) return;
  enemy.__virizaCurveScaled = true;
  const assist = currentAssist();
  const curve = enemy.isBoss ? bossHealthFor(currentSector(), assist) : enemyHealthFor(currentSector(), assist);
  const factor = curve / baseEnemyHealth(enemy.isBoss);
  enemy.maxHealth = Math.max(1, roundUp(enemy.maxHealth * factor));
  enemy.health = Math.min(enemy.maxHealth, Math.max(1, roundUp(enemy.health * factor)));
  updateVirizaHealthBar(enemy);
}

wrap("applyPlayerDamage", "sector-strength", (next) => (amount, message, source) => {
  const scale = run.tutorialMode ? 1 : damageScaleFor(currentSector(), currentAssist());
  return next(Math.max(0, Number(amount) || 0) * scale, message, source);
});

wrap("getEnemyShotCooldown", "sector-strength", (next) => (enemy) => {
  if (!enemy.isBoss) return next(enemy);
  const { min, max } = bossCooldownRange(enemy.phase);
  return randomBetween(min, max);
});

wrap("fireEnemyProjectile", "sector-strength", (next) => (enemy, now) => {
  if (enemy.isBoss && countBossShots() >= MAX_BOSS_SHOTS) enemy.nextShotAt = now + VOLLEY_DELAY_MS;
  else next(enemy, now);
});

/** Only boss shots have a style. */
function countBossShots(): number {
  let count = 0;
  for (const shot of run.enemyProjectiles) if (shot.style) count++;
  return count;
}
