/**
 * Three missions per week, the same for all pilots. They count the rise of lifetime counters since the week's first
 * visit.
 */

import { ops } from "../../core/operations";
import { payOnce, wasPaid } from "../../core/state/earnings";
import { pickHash, weekId } from "../../core/values/calendar";
import { careerRecord, getCounter } from "./lifetime-counters";
import { finishClaim } from "./login-calendar";
import { WEEK_BONUS, WEEKLY_MISSIONS, type WeeklyMissionRow } from "./return-rewards.data";

interface WeekRecord {
  /** Date of the week's Monday. */
  id: string;
  /** The value of each mission's counter when the pilot first played this week. */
  start: Record<string, number>;
  claimed: Record<string, 1>;
  /** 1 once the bonus for all three is paid. */
  bonus: 0 | 1;
}

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    week?: WeekRecord;
  }
}

/** Picks the three missions of a week. */
export function missionsFor(id: string): WeeklyMissionRow[] {
  const pool = [...WEEKLY_MISSIONS];
  let hash = pickHash(`viriza-weekly-missions:${id}`);
  return [1, 2, 3].flatMap(() => {
    const picked = pool.splice(hash % pool.length, 1);
    hash = Math.imul(hash ^ (hash >>> 13), 2654435761) >>> 0;
    return picked;
  });
}

/**
 * Brings the record of the current week up to date and returns it. After a sync, the stored one can be a mix of two
 * weeks from two devices. That's why the claimed missions are derived from the list of paid rewards.
 */
function updateWeek(): WeekRecord {
  const id = weekId();
  const missions = missionsFor(id);
  const career = careerRecord();
  const known = career.week?.id === id ? career.week.start : undefined;
  const paid = missions.filter((mission) => wasPaid(`${id}:${mission.id}`));
  const week: WeekRecord = {
    id,
    start: known ?? Object.fromEntries(missions.map(({ id, stat }) => [id, getCounter(stat)])),
    claimed: Object.fromEntries(paid.map((mission) => [mission.id, 1])),
    bonus: wasPaid(`${id}:bonus`) ? 1 : 0,
  };
  career.week = week;
  return week;
}

export interface WeeklyMission extends WeeklyMissionRow {
  /** Progress this week, at most the target. */
  cur: number;
  done: boolean;
  claimed: boolean;
}

export function weekMissions(): WeeklyMission[] {
  const week = updateWeek();
  return missionsFor(week.id).map((mission) => {
    const risen = Math.max(0, getCounter(mission.stat) - (Number(week.start[mission.id]) || 0));
    const cur = Math.min(mission.target, risen);
    return { ...mission, cur, done: cur >= mission.target, claimed: Object.hasOwn(week.claimed, mission.id) };
  });
}

export const isBonusPaid = () => wasPaid(`${weekId()}:bonus`);

/** Claims a mission and returns the coins paid, including the bonus for all three; 0 if it can't be claimed. */
export function claimMission(id: string): number {
  ops.saveProgress(true); // also merges what another tab has already claimed
  const mission = weekMissions().find((row) => row.id === id);
  if (!mission?.done || mission.claimed) return 0;
  payOnce(`${weekId()}:${id}`, mission.coins);
  const bonus = payBonus();
  finishClaim(1);
  return mission.coins + bonus;
}

/** Pays the bonus if all three missions are claimed, also if that happened on different devices. Returns its coins. */
export function payBonus(): number {
  if (isBonusPaid() || !weekMissions().every(({ claimed }) => claimed)) return 0;
  payOnce(`${weekId()}:bonus`, WEEK_BONUS);
  updateWeek();
  return WEEK_BONUS;
}
