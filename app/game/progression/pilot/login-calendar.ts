/** The login calendar: one reward for each day on which the pilot plays. Missed days don't reset it. */

import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { payOnce } from "../../core/state/earnings";
import { dayNumber } from "../../core/values/calendar";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { careerRecord } from "./lifetime-counters";
import { LOGIN_REWARDS } from "./return-rewards.data";

export interface LoginRecord {
  /** Day of the last claim, in days since 1970; 0 = none yet. */
  last: number;
  /** Rewards claimed in the current cycle. */
  step: number;
  /** Rewards claimed in all cycles. */
  total: number;
  /** All days on which a reward was claimed. */
  days: number[];
}

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    login?: LoginRecord;
  }
}

/**
 * Completes a stored calendar. If two devices claimed rewards without a sync in between, their records were merged
 * field by field. Only the merged list of days is then complete, so the other fields are derived from it.
 */
export function normalizeLogin(stored: Partial<LoginRecord> = {}): LoginRecord {
  const days = Array.isArray(stored.days) ? stored.days : [];
  const total = Number(stored.total) || 0;
  const isMerged = days.length > total;
  return {
    last: Math.max(Number(stored.last) || 0, ...days),
    step: (isMerged ? days.length : Number(stored.step) || 0) % LOGIN_REWARDS.length,
    total: Math.max(total, days.length),
    days,
  };
}

export const nextLoginReward = ({ step }: LoginRecord) => LOGIN_REWARDS[step] ?? 0;

/** The calendar after claiming a reward on this day; undefined if that day's reward was claimed already. */
export function withClaim({ last, step, total, days }: LoginRecord, day: number): LoginRecord | undefined {
  if (day <= last) return;
  return { last: day, step: (step + 1) % LOGIN_REWARDS.length, total: total + 1, days: [...days, day] };
}

export const loginRecord = () => normalizeLogin(careerRecord().login);

export function loginReady(): boolean {
  return Boolean(services.virizaOnlineProfile?.authenticated()) && dayNumber() > loginRecord().last;
}

/** Summary for the menu. `day` counts from 1 within the cycle. */
export function loginInfo() {
  const record = loginRecord();
  const claimedToday = dayNumber() <= record.last;
  return { ready: loginReady(), day: record.step + 1, coins: nextLoginReward(record), claimedToday };
}

/** Claims today's reward and returns its coins; 0 if there is none. */
export function claimLogin(): number {
  ops.saveProgress(true); // also merges what another tab has already claimed
  const record = loginRecord();
  const next = loginReady() && withClaim(record, dayNumber());
  if (!next) return 0;
  const coins = nextLoginReward(record);
  careerRecord().login = next;
  payOnce(`login:${next.last}`, coins);
  finishClaim(2);
  return coins;
}

export function finishClaim(sound: number): void {
  playLevelUpSound(sound);
  ops.saveProgress(true);
  ops.updateHud();
  ops.renderMenus();
}
