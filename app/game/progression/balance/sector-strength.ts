/** Puts the sector's curves into force: on waves, meteors, enemy ships, hits and volleys. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { baseEnemyHealth } from "../../combat/threats/raiders/arrival";
import { after, define, wrap } from "../../core/operations";
import type { EnemyRecord, VirizaRecord, WavePlan } from "../../core/state/records";
import { presentSector, run } from "../../core/state/run";
import { randomBetween } from "../../core/values/random";
import { roundUp } from "../../core/values/rounding";
import { currentAssist } from "./catch-up";
import {
  bossCooldownRange,
  bossHealthFor,
  damageScaleFor,
  enemyHealthFor,
  virizaStatsFor,
  wavePlanFor,
} from "./curves";

/** Most boss shots in the air; past that a volley waits. */
const MOST_BOSS_SHOTS = 18;
const WAITING_VOLLEY_MS = 420;
declare module "../../core/operations" {
  interface Operations {
    /** What the present wave asks for. */
    getWavePlan(): WavePlan;
  }
}

define("getWavePlan", () =>
  wavePlanFor(presentSector(), run.waveIndex, run.tutorialMode, run.activeRoute?.id === "elite"),
);

after("spawnObstacle", "sector-strength", (meteor) => {
  if (meteor) putOnCurve(meteor);
});

function putOnCurve(meteor: VirizaRecord): void {
  const special = meteor.specialVirizaProfile ?? null;
  const stats = virizaStatsFor(presentSector(), run.waveIndex, run.tutorialMode, special, currentAssist());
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
    /** Its health is on the sector's curve already. */
    __virizaCurveScaled?: boolean;
    /** A copy of the week's boss: its health stays as it is. */
    __weeklyMirror?: boolean;
  }
}

/** Moves an enemy's health onto the curve; what its role and route gave it stays in proportion. */
function scaleEnemy(enemy: EnemyRecord): void {
  if (enemy.__virizaCurveScaled || enemy.__weeklyMirror) return;
  enemy.__virizaCurveScaled = true;
  const assist = currentAssist();
  const curve = enemy.isBoss ? bossHealthFor(presentSector(), assist) : enemyHealthFor(presentSector(), assist);
  const factor = curve / baseEnemyHealth(enemy.isBoss);
  enemy.maxHealth = Math.max(1, roundUp(enemy.maxHealth * factor));
  enemy.health = Math.min(enemy.maxHealth, Math.max(1, roundUp(enemy.health * factor)));
  updateVirizaHealthBar(enemy);
}

wrap("applyPlayerDamage", "sector-strength", (next) => (amount, message, source) => {
  const scale = run.tutorialMode ? 1 : damageScaleFor(presentSector(), currentAssist());
  return next(Math.max(0, Number(amount) || 0) * scale, message, source);
});

wrap("getEnemyShotCooldown", "sector-strength", (next) => (enemy) => {
  if (!enemy.isBoss) return next(enemy);
  const { min, max } = bossCooldownRange(enemy.phase);
  return randomBetween(min, max);
});

wrap("fireEnemyProjectile", "sector-strength", (next) => (enemy, now) => {
  if (enemy.isBoss && countBossShots() >= MOST_BOSS_SHOTS) enemy.nextShotAt = now + WAITING_VOLLEY_MS;
  else next(enemy, now);
});

function countBossShots(): number {
  let count = 0;
  for (const shot of run.enemyProjectiles) if (shot.style) count++;
  return count;
}
