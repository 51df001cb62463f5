/** The login calendar: one reward for each day on which the pilot comes. A missed day changes nothing. */

import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { payOnce } from "../../core/state/earnings";
import { dayNumber } from "../../core/values/calendar";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { live } from "./lifetime-counters";
import { LOGIN_REWARDS } from "./returning.data";

export interface LoginRecord {
  /** Day of the last claim, counted from 1970; 0 = none yet. */
  last: number;
  /** Rewards taken of the present cycle. */
  step: number;
  /** Claims ever. */
  total: number;
  /** All days with a claim. */
  days: number[];
}

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    login?: LoginRecord;
  }
}

/**
 * The stored calendar in its normal form. Where two devices have claimed apart from each other, their records are joined
 * field by field: the list of days then holds every claim, and the rest is told by it.
 */
export function soundLogin(stored: Partial<LoginRecord> = {}): LoginRecord {
  const days = Array.isArray(stored.days) ? stored.days : [];
  const total = Number(stored.total) || 0;
  const isJoined = days.length > total;
  return {
    last: Math.max(Number(stored.last) || 0, ...days),
    step: (isJoined ? days.length : Number(stored.step) || 0) % LOGIN_REWARDS.length,
    total: Math.max(total, days.length),
    days,
  };
}

export const rewardOf = ({ step }: LoginRecord) => LOGIN_REWARDS[step] ?? 0;

/** The calendar after a claim; nothing when that day has had its own. */
export function claimed({ last, step, total, days }: LoginRecord, day: number): LoginRecord | undefined {
  if (day <= last) return;
  return { last: day, step: (step + 1) % LOGIN_REWARDS.length, total: total + 1, days: [...days, day] };
}

export const loginRecord = () => soundLogin(live().login);

export function loginReady(): boolean {
  return Boolean(services.virizaOnlineProfile?.authenticated()) && dayNumber() > loginRecord().last;
}

/** The next reward. */
export function loginInfo() {
  const record = loginRecord();
  const claimedToday = dayNumber() <= record.last;
  return { ready: loginReady(), day: record.step + 1, coins: rewardOf(record), claimedToday };
}

/** Claims today's reward; the coins paid, 0 when there was none. */
export function claimLogin(): number {
  ops.saveProgress(true); // brings in what another tab has claimed
  const record = loginRecord();
  const next = loginReady() && claimed(record, dayNumber());
  if (!next) return 0;
  const coins = rewardOf(record);
  live().login = next;
  payOnce(`login:${next.last}`, coins);
  afterClaim(2);
  return coins;
}

export function afterClaim(sound: number): void {
  playLevelUpSound(sound);
  ops.saveProgress(true);
  ops.updateHud();
  ops.renderMenus();
}
