/** The weekly operation: in a weekly room, the squad shares the boss's hull. The service keeps it, and only it lowers it. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { isPlaying } from "../../core/loop/run-clock";
import type { Expedition, WeeklyBossState } from "../../core/online-messages";
import { define, ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { BOSS_SECTOR_PROFILES } from "../../core/tables";
import { clamp01 } from "../../core/values/math";
import { inRoom, isCampaignRun, send } from "./online-client";
import { setOnlineStatus } from "./online-status";
import { receive } from "./receive";
import { fetchOperation } from "./weekly-card";

/** The boss's health during a hit. It shows all its effects but can't destroy the boss. */
const UNBREAKABLE_HEALTH = 1e12;
const MIN_HEALTH = 0.01;
/** Smaller changes, as a share of the maximum health, aren't shown. They would make the health bar jitter. */
const MIN_CHANGE = 0.005;

declare module "../../core/operations" {
  interface Operations {
    /** Whether all sectors have the same boss: that of the weekly operation. */
    hasWeeklyBoss(): boolean;
  }
}

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** Set during a hit, while health and maximum health don't hold the boss's real values. */
    __weeklyMirror?: boolean;
    __virizaWeeklyDefeated?: boolean;
  }
}

/** The part of the room's expedition that is used here. */
interface WeeklyState extends Pick<Expedition, "difficulty"> {
  operation?: SharedHull;
}
type SharedHull = Pick<WeeklyBossState, "boss" | "bossHealth" | "bossMaxHealth">;

declare module "../../core/services" {
  interface Services {
    virizaWeeklyOperationV57: {
      version: string;
      /** Updates the boss from the room's state. */
      update(expedition?: WeeklyState): void;
      /** Whether the page is in a weekly room. */
      active(): boolean;
    };
  }
}

let sharedHull: SharedHull | undefined;

const isActive = () => sharedHull !== undefined && inRoom();
const isWeeklyRun = () => isActive() && isCampaignRun();

/** The share of the hull that is left. */
function hullShare({ bossHealth, bossMaxHealth }: SharedHull): number {
  return clamp01(bossHealth / Math.max(1, bossMaxHealth));
}

function update(expedition?: WeeklyState): void {
  sharedHull = expedition?.difficulty === "weekly" ? expedition.operation : undefined;
  if (sharedHull && isWeeklyRun()) syncBoss(sharedHull);
}

/** Sets the health of this page's boss to that of the shared hull. */
function syncBoss(hull: SharedHull): void {
  const boss = run.enemies.find(({ isBoss, health }) => isBoss && health > 0);
  if (!boss) return;
  const maxHealth = Math.max(1, boss.maxHealth || boss.health);
  const health = hullShare(hull) * maxHealth;
  if (Math.abs(boss.health - health) > Math.max(1, MIN_CHANGE * maxHealth)) {
    boss.health = health;
    updateVirizaHealthBar(boss);
  }
  if (health > 0 || boss.__virizaWeeklyDefeated) return;
  boss.__virizaWeeklyDefeated = true;
  ops.destroyEnemy(boss, true);
}

const weeklyProfile = () =>
  isWeeklyRun() ? BOSS_SECTOR_PROFILES.find(({ name }) => name === sharedHull?.boss) : undefined;

define("hasWeeklyBoss", () => weeklyProfile() !== undefined);

wrap("getBossProfile", "weekly-operation", (next) => (sector) => weeklyProfile() ?? next(sector));

wrap("damageEnemy", "weekly-operation", (next) => (enemy, ...hit) => {
  if (!enemy.isBoss || !isWeeklyRun()) {
    next(enemy, ...hit);
    return;
  }
  send({ type: "operation-hit" });
  const { health, maxHealth } = enemy;
  enemy.health = UNBREAKABLE_HEALTH;
  enemy.__weeklyMirror = true;
  try {
    next(enemy, ...hit);
  } finally {
    restoreHealth(enemy, health, maxHealth);
  }
});

function restoreHealth(boss: EnemyRecord, health: number, maxHealth: number): void {
  boss.__weeklyMirror = false;
  if (maxHealth > 0) boss.maxHealth = maxHealth;
  const left = sharedHull ? hullShare(sharedHull) * Math.max(1, boss.maxHealth || health) : health;
  boss.health = Math.max(MIN_HEALTH, left);
  updateVirizaHealthBar(boss);
}

receive("room-state", ({ expedition }) => update(expedition));

receive("weekly-reward", ({ coins, medal }) => {
  const text = `Weekly operation complete: +${coins} coins and ${medal} medal.`;
  setOnlineStatus(text, "good");
  if (isPlaying()) ops.showMegaToast(text, "achievement");
  // The service has added the coins to the stored profile. The upload finds the conflict, and merges them.
  services.virizaOnlineProfile?.sync().catch(() => {});
  fetchOperation();
});

publish("virizaWeeklyOperationV57", { version: "v57-weekly-deep-orbit", update, active: isActive });
