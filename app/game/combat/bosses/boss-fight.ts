/**
 * A boss's phases. Each new phase begins with a short shield and a longer time in which the boss takes extra damage.
 * Only this file changes the phase.
 */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { define, ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { emitShockwave } from "../../engine/effects/emitters";
import { limitOrbitSpeed } from "./boss-flight";
import type { BossLights } from "./boss-lights";
import { showPhase } from "./phase-looks";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** Only bosses have this. */
    v32Boss?: BossFight;
  }
}

export interface BossFight {
  readonly profileName: string;
  /** The lights that show the state of the fight. */
  readonly lights: BossLights;
  /** Until this time the boss takes less damage. */
  shieldUntil: number;
  /** Until this time the boss takes more damage. */
  weakUntil: number;
  nextTelegraphAt: number;
  /** Whether it has arrived, with its entrance effects. */
  hasEntered: boolean;
  /** Whether the deck darkens before it arrives. */
  comesFromDark?: boolean;
}

/** Damage multipliers: while the shield is up, while the boss is weak, and for every hit. */
const SHIELD_FACTOR = 0.7;
const WEAK_FACTOR = 1.18;
const BASE_FACTOR = 1.08;
const WEAK_MS = 2600;
/** How long the shield lasts at the start of each phase, by phase. */
const SHIELD_MS = [0, 0, 1200, 850];

/** The phase for a share of health. */
export function phaseFor(share: number): 1 | 2 | 3 {
  if (share < 0.34) return 3;
  return share < 0.67 ? 2 : 1;
}

/** The damage that a hit does to a boss. */
export function hitOnBoss(damage: number, { shieldUntil, weakUntil }: BossFight, now: number): number {
  const factor = (now < shieldUntil ? SHIELD_FACTOR : 1) * (now < weakUntil ? WEAK_FACTOR : 1);
  return Math.max(0.1, Math.max(0.25, damage * BASE_FACTOR) * factor);
}

/**
 * Starts the next phase if the boss's health is low enough, and makes it fly faster by `speedUp`. A boss that regains
 * health keeps its phase. Returns whether the phase has changed.
 */
function raisePhase(boss: EnemyRecord, now: number, speedUp: number): boolean {
  const phase = phaseFor(boss.health / Math.max(1, boss.maxHealth));
  const fight = boss.v32Boss;
  if (!fight || phase <= boss.phase) return false;
  boss.phase = phase;
  boss.orbitSpeed = limitOrbitSpeed(boss.orbitSpeed * speedUp);
  boss.nextShotAt = Math.max(boss.nextShotAt, now + 850);
  fight.shieldUntil = now + (SHIELD_MS[phase] as number);
  fight.weakUntil = now + WEAK_MS;
  emitShockwave(boss.mesh.position, boss.color);
  showPhase(boss);
  speak(`${boss.bossProfile?.name ?? fight.profileName} phase ${phase}: pattern upgraded.`, 2600);
  return true;
}

wrap("damageEnemy", "boss-fight", (next) => (enemy, damage, color, source) => {
  const now = clock.now();
  const fight = enemy.v32Boss;
  next(enemy, fight ? hitOnBoss(damage || 0, fight, now) : damage, color, source);
  if (enemy.health > 0) raisePhase(enemy, now, 1.18);
});

/** Warns of the next attack, and delays the next volley so that the player has time to react. */
function warnOfAttack(boss: EnemyRecord, fight: BossFight, now: number): void {
  fight.nextTelegraphAt = now + Math.max(1200, 3300 - 420 * boss.phase);
  boss.nextShotAt = Math.max(boss.nextShotAt, now + 650);
  speak(`Boss telegraph: Phase ${boss.phase} attack incoming`, 950);
}

define("updateBossPhase", (boss, now) => {
  const fight = boss.v32Boss;
  if (fight && now >= fight.nextTelegraphAt) warnOfAttack(boss, fight, now);
  // Hits change the phase in `damageEnemy()`. A boss that reaches a phase in another way also calls reinforcements.
  if (!raisePhase(boss, now, 1.25)) return;
  speak(`Boss phase ${boss.phase}: attack pattern escalated.`, 1800);
  for (const role of boss.phase === 3 ? (["charger", "sniper"] as const) : (["support"] as const)) {
    ops.spawnEnemyShip(now, false, role);
  }
});
