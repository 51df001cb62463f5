/** The week's operation: in a weekly room the boss's hull is the squad's own, and only the service lowers it. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { isPlaying } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { BOSS_SECTOR_PROFILES } from "../../core/tables";
import { clamp01 } from "../../core/values/rounding";
import { fliesWithSquad, hear, inRoom, send } from "./online-client";
import { setOnlineStatus } from "./online-status";
import { type Expedition, roomState, type WeeklyBoss } from "./room-state";
import { fetchOperation } from "./weekly-card";

/** A hit shows all it does, and cannot destroy a boss of so much health. */
const BEYOND_ANY_HIT = 1e12;
const LEAST_HEALTH = 0.01;
/** Below that share of the whole the boss's bar stays, so that it does not tremble. */
const UNSEEN_SHARE = 0.005;

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** A hit is on its way through: health and its maximum are not the boss's own. */
    __weeklyMirror?: boolean;
    __virizaWeeklyDefeated?: boolean;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaWeeklyOperationV57: {
      version: string;
      /** Takes what a room's state tells of its expedition. */
      update(expedition?: Expedition): void;
      /** Whether the page is in a weekly room. */
      active(): boolean;
    };
  }
}

let boss: WeeklyBoss | null = null;

const isActive = () => boss !== null && inRoom();
const isShared = () => isActive() && fliesWithSquad();

/** The share of the hull that is left; `undefined` while the service has told none. */
function hullShare(): number | undefined {
  if (!boss || !Number.isFinite(boss.bossHealth)) return undefined;
  return clamp01(Number(boss.bossHealth) / Math.max(1, Number(boss.bossMaxHealth) || 1));
}

function update(expedition: Expedition = {}): void {
  boss = (expedition.difficulty === "weekly" && expedition.operation) || null;
  if (isShared()) mirrorHull();
}

/** Brings the boss on this page to the health that the squad has left it. */
function mirrorHull(): void {
  const enemy = run.enemies.find(({ isBoss, health }) => isBoss && health > 0);
  const share = hullShare();
  if (!enemy || share === undefined) return;
  const most = Math.max(1, enemy.maxHealth || enemy.health || 1);
  const health = share * most;
  if (Math.abs(enemy.health - health) > Math.max(1, UNSEEN_SHARE * most)) {
    enemy.health = health;
    updateVirizaHealthBar(enemy);
  }
  if (health > 0 || enemy.__virizaWeeklyDefeated) return;
  enemy.__virizaWeeklyDefeated = true;
  ops.destroyEnemy(enemy, true);
}

wrap("getBossProfile", "weekly-operation", (next) => (sector) => {
  const named = isShared() && BOSS_SECTOR_PROFILES.find(({ name }) => name === boss?.boss);
  return named || next(sector);
});

wrap("damageEnemy", "weekly-operation", (next) => (enemy, ...hit) => {
  if (!enemy.isBoss || !isShared()) {
    next(enemy, ...hit);
    return;
  }
  send({ type: "operation-hit", ...services.virizaOnlineProfile?.session() });
  const { health, maxHealth } = enemy;
  enemy.health = BEYOND_ANY_HIT;
  enemy.__weeklyMirror = true;
  try {
    next(enemy, ...hit);
  } finally {
    giveBack(enemy, health, maxHealth);
  }
});

/** The boss never keeps the health that it was lent. */
function giveBack(enemy: EnemyRecord, health: number, maxHealth: number): void {
  enemy.__weeklyMirror = false;
  if (maxHealth > 0) enemy.maxHealth = maxHealth;
  const share = hullShare();
  const left = share === undefined ? health : share * Math.max(1, enemy.maxHealth || health);
  enemy.health = Math.max(LEAST_HEALTH, left);
  updateVirizaHealthBar(enemy);
}

hear("room-state", () => update(roomState.expedition));

hear("weekly-reward", ({ coins = 0, medal = "" }: { coins?: number; medal?: string }) => {
  const text = `Weekly operation complete: +${coins} coins and ${medal || "Deep Orbit"} medal.`;
  setOnlineStatus(text, "good");
  if (isPlaying()) ops.showMegaToast(text, "achievement");
  // The coins lie in the profile already; they come with the next upload.
  services.virizaOnlineProfile?.sync().catch(() => {});
  fetchOperation();
});

publish("virizaWeeklyOperationV57", { version: "v57-weekly-deep-orbit", update, active: isActive });
