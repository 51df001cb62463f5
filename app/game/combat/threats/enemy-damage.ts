/** Damage to enemy ships, and the rewards for destroying them. */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { earnCoins, withCoinBonuses } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { sectorScoreMultiplier } from "../../core/state/sector-conditions";
import { roundUp } from "../../core/values/math";
import { playEnemyExplosionSound } from "../../engine/audio/combat-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { removeAndRetire } from "../../engine/scene/disposal";
import { registerComboKill } from "./combo";
import { updateVirizaHealthBar } from "./health-bar";
import { tryApplyCombatDisruption, type WeaponSource } from "./hit-damage";
import { applyShipKillPassive } from "./kill-passives";
import { applyEnemyHitReaction } from "./raiders/hit-reaction";

declare module "../../core/operations" {
  interface Operations {
    /** Damages an enemy and destroys it at 0 health. */
    damageEnemy(enemy: EnemyRecord, damage: number, color: number, source?: WeaponSource | null): void;
    /** Removes an enemy and pays the rewards. `shotDown` is false if it rammed something or withdrew. */
    destroyEnemy(enemy: EnemyRecord, shotDown?: boolean): void;
  }
}

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** It is being removed because it kept its wave open for too long. */
    isWithdrawing?: boolean;
  }
}

/** Balancing: only this share of the coins calculated below is paid. */
const COIN_SHARE = 0.72;

define("damageEnemy", (enemy, damage, color, source = null) => {
  const now = clock.now();
  const result = ops.applyCombatDamage(enemy, damage, color, true, source);
  enemy.health -= result.damage;
  if (result.affinity === "weakness" || result.affinity === "resistance") {
    noticeAffinity(result.affinity, now);
  }
  applyEnemyHitReaction(enemy, result, now);
  tryApplyCombatDisruption(enemy, result, now);
  updateVirizaHealthBar(enemy);

  const { position } = enemy.mesh;
  flashCombatTarget(enemy.mesh);
  ops.spawnFloatingDamageText(position, result.damage, result.critical, result.color);
  emitParticles(position, enemy.isBoss ? 12 : 6, result.color, true);
  emitGlowFlash(position, result.color, enemy.isBoss ? 0.8 : 0.46, result.critical ? 20 : 12);
  if (result.critical) emitEnergyRing(position, result.color, 0.22, 0.03);
  // The kill first: of two screen flashes at the same moment, only the first is shown.
  if (enemy.health <= 0) ops.destroyEnemy(enemy, true);
  emit("enemyHit", enemy, color);
});

const AFFINITY_NOTICES = {
  weakness: "Weapon weakness exploited: damage increased.",
  resistance: "Enemy resistance: switch weapon.",
};
/** Each notice appears at most this often. Otherwise every hit would push other notices aside. */
const NOTICE_GAP_MS = 20_000;
const lastNoticeAt = { weakness: Number.NEGATIVE_INFINITY, resistance: Number.NEGATIVE_INFINITY };

/** Mentions now and then that the current weapon is strong or weak against this enemy. */
function noticeAffinity(affinity: "weakness" | "resistance", now: number): void {
  if (affinity === "resistance" && progress.ownedWeapons.length < 2) return; // there is no other weapon to switch to
  if (now - lastNoticeAt[affinity] < NOTICE_GAP_MS) return;
  lastNoticeAt[affinity] = now;
  speak(AFFINITY_NOTICES[affinity], 900);
  ops.showMegaToast(AFFINITY_NOTICES[affinity]);
}

define("destroyEnemy", (enemy, shotDown = true) => {
  const coinsBefore = run.runCoins; // rewards for goals go to the player's account, not to the run's coins
  const { isBoss } = enemy;
  const { position } = enemy.mesh;
  removeAndRetire(enemy);
  run.enemies = run.enemies.filter((other) => other !== enemy);

  run.waveKills++;
  run.waveEnemyKills++;
  run.enemiesDestroyed++;
  if (isBoss) {
    run.bossesDestroyed++;
    const repair = 26 + Math.floor(1.4 * run.levelIndex);
    ops.repairCarrierIntegrity(repair * (run.activeRoute?.bossReward ?? 1), false);
  }
  const combo = shotDown ? registerComboKill(position, enemy.color) : 1;
  if (shotDown) triggerHitStop(isBoss ? 180 : 38, isBoss);
  payForEnemy(isBoss, combo);
  if (shotDown) applyShipKillPassive(position, isBoss);

  playEnemyExplosionSound(isBoss);
  if (isBoss) payForPhase(enemy);
  ops.checkDailyChallenge();
  shakeCamera(isBoss ? 0.32 : 0.14);
  emitParticles(position, isBoss ? 58 : 24, enemy.color, !shotDown);

  const coins = run.runCoins - coinsBefore;
  earnCoins(Math.floor(coins * COIN_SHARE) - coins);
  emit("enemyDestroyed", enemy, shotDown ? "shot" : enemy.isWithdrawing ? "withdrew" : "crashed");
});

/** The higher the phase a boss reached, the more coins and carrier repair it gives. */
function payForPhase({ phase, mesh }: EnemyRecord): void {
  const coins = 18 + 9 * phase;
  earnCoins(coins);
  ops.repairCarrierIntegrity(18 + 8 * phase, false);
  emitEnergyRing(mesh.position, 0xffcf4a, 1.6, 0.08);
  speak(`Boss phase reward: +${coins} coins and carrier repair.`, 2200);
}

/** Pays score, XP and coins. The combo multiplies coins by 1.6 at most. */
function payForEnemy(isBoss: boolean, combo: number): void {
  const skills = ops.getShipSkillBonuses();
  ops.addRunScore(roundUp((isBoss ? 500 : 25) * sectorScoreMultiplier() * combo * (skills.scoreMultiplier ?? 1)));
  run.xpScore += roundUp((isBoss ? 28 : 5) * combo);

  const base = isBoss ? 35 + 2 * run.levelIndex : 4 + Math.floor(run.levelIndex / 3);
  earnCoins(withCoinBonuses(base * Math.min(1.6, combo) * (isBoss ? (run.activeRoute?.bossReward ?? 1) : 1)));
}
