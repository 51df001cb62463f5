/**
 * What a boss's fight has come to: its phase, the windows in which it is shielded
 * or weak, and its warnings. A boss has one phase, and only this file raises it.
 */

import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { define, ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { emitShockwave } from "../../engine/effects/emitters";
import { limitOrbitSpeed } from "./boss-flight";
import type { BossLights } from "./boss-lights";
import { showPhase } from "./phase-looks";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** A boss's fight; raiders have none. */
    v32Boss?: BossFight;
  }
}

export interface BossFight {
  readonly profileName: string;
  /** What the pilot sees of all this. */
  readonly lights: BossLights;
  /** Hits do less until then. */
  shieldUntil: number;
  /** Hits do more until then. */
  weakUntil: number;
  nextTelegraphAt: number;
  /** It has made its entrance. */
  isThere: boolean;
}

/** What a shielded boss lets through, and what a weak one takes. */
const SHIELDED = 0.7;
const WEAK = 1.18;
/** Every hit on a boss does a little more; it is a large target. */
const BOSS_HIT = 1.08;
const WEAK_MS = 2600;
/** By phase: how long the shield holds after its beginning. */
const SHIELD_MS = [0, 0, 1200, 850];

/** The phase that belongs to a share of health. */
export function phaseFor(share: number): 1 | 2 | 3 {
  if (share < 0.34) return 3;
  return share < 0.67 ? 2 : 1;
}

/** How much of a hit reaches a boss. */
export function hitOnBoss(damage: number, { shieldUntil, weakUntil }: BossFight, now: number): number {
  const factor = (now < shieldUntil ? SHIELDED : 1) * (now < weakUntil ? WEAK : 1);
  return Math.max(0.1, Math.max(0.25, damage * BOSS_HIT) * factor);
}

/** Raises the phase when the health has fallen so far, and the boss flies faster; a mended one keeps its phase. */
function raisePhase(boss: EnemyRecord, now: number, haste: number): boolean {
  const phase = phaseFor(boss.health / Math.max(1, boss.maxHealth));
  const fight = boss.v32Boss;
  if (!fight || phase <= boss.phase) return false;
  boss.phase = phase;
  boss.orbitSpeed = limitOrbitSpeed(boss.orbitSpeed * haste);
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

/** Announces the next attack, and holds back the volleys until the pilot has read it. */
function telegraph(boss: EnemyRecord, fight: BossFight, now: number): void {
  fight.nextTelegraphAt = now + Math.max(1200, 3300 - 420 * boss.phase);
  boss.nextShotAt = Math.max(boss.nextShotAt, now + 650);
  speak(`Boss telegraph: Phase ${boss.phase} attack incoming`, 950);
}

define("updateBossPhase", (boss, now) => {
  const fight = boss.v32Boss;
  if (fight && now >= fight.nextTelegraphAt) telegraph(boss, fight, now);
  // Health that went another way than by a hit: the boss calls for help.
  if (!raisePhase(boss, now, 1.25)) return;
  speak(`Boss phase ${boss.phase}: attack pattern escalated.`, 1800);
  for (const role of boss.phase === 3 ? (["charger", "sniper"] as const) : (["support"] as const)) {
    ops.spawnEnemyShip(now, false, role);
  }
});
