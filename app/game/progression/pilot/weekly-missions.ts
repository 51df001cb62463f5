/** Three missions a week, the same for all pilots, measured on the career's counters. */

import { ops } from "../../core/operations";
import { payOnce, wasPaid } from "../../core/state/earnings";
import { pickHash, weekId } from "../../core/values/calendar";
import { get, live } from "./lifetime-counters";
import { afterClaim } from "./login-calendar";
import { WEEK_BONUS, WEEKLY_MISSIONS, type WeeklyMissionRow } from "./returning.data";

interface WeekRecord {
  /** The week's Monday. */
  id: string;
  /** The missions' counters when the pilot first came in this week. */
  start: Record<string, number>;
  claimed: Record<string, 1>;
  /** 1 once the bonus is paid. */
  bonus: 0 | 1;
}

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    week?: WeekRecord;
  }
}

export function missionsFor(id: string): WeeklyMissionRow[] {
  const left = [...WEEKLY_MISSIONS];
  let hash = pickHash(`viriza-weekly-missions:${id}`);
  return [1, 2, 3].flatMap(() => {
    const picked = left.splice(hash % left.length, 1);
    hash = Math.imul(hash ^ (hash >>> 13), 2654435761) >>> 0;
    return picked;
  });
}

/**
 * The present week's record. Another device may have begun the week or claimed in it, and joined records can mix two
 * weeks: what has been paid for this one tells what is claimed.
 */
function thisWeek(): WeekRecord {
  const id = weekId();
  const missions = missionsFor(id);
  const career = live();
  const known = career.week?.id === id ? career.week.start : undefined;
  const paid = missions.filter((mission) => wasPaid(`${id}:${mission.id}`));
  const week: WeekRecord = {
    id,
    start: known ?? Object.fromEntries(missions.map(({ id, stat }) => [id, get(stat)])),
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
  const week = thisWeek();
  return missionsFor(week.id).map((mission) => {
    const risen = Math.max(0, get(mission.stat) - (Number(week.start[mission.id]) || 0));
    const cur = Math.min(mission.target, risen);
    return { ...mission, cur, done: cur >= mission.target, claimed: Object.hasOwn(week.claimed, mission.id) };
  });
}

export const isBonusPaid = () => thisWeek().bonus === 1;

/** Claims a mission; the coins paid, the bonus among them, or 0. */
export function claimMission(id: string): number {
  ops.saveProgress(true); // brings in what another tab has claimed
  const mission = weekMissions().find((row) => row.id === id);
  if (!mission?.done || mission.claimed) return 0;
  payOnce(`${weekId()}:${id}`, mission.coins);
  const bonus = payBonus();
  afterClaim(1);
  return mission.coins + bonus;
}

/** Pays the bonus once all three are claimed, be it on two devices. */
export function payBonus(): number {
  if (isBonusPaid() || !weekMissions().every(({ claimed }) => claimed)) return 0;
  payOnce(`${weekId()}:bonus`, WEEK_BONUS);
  thisWeek();
  return WEEK_BONUS;
}
