/** What the pilot has achieved, as the record keeps it, and which title and shot trail are worn of what it gave. */
import { ops } from "../../core/operations";
import { publishReading } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isPlainRecord } from "../record/plain-values";
import { ACHIEVEMENTS, type ShotTrail, TITLES, type TitleId, TRAILS, type TrailId } from "./achievements.data";
import { live } from "./lifetime-counters";

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    /** By achievement: 1 once it has been paid. */
    ach?: Record<string, 1>;
    /** The shot trail that is worn; empty for the gun's own colour. */
    trail?: string;
  }
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Id of the title beside the pilot's name; empty for none. */
    title?: string;
  }
}

/** What has been paid, to read and to write. */
export function paidAchievements(): Record<string, 1> {
  const record = live();
  if (!isPlainRecord(record.ach)) record.ach = {};
  return record.ach as Record<string, 1>;
}

export const isAchieved = (id: string): boolean => Boolean(paidAchievements()[id]);

/** Everybody has these. */
const FREE: readonly string[] = ["supporter", "starlight"];
/** The achievement that gives a title or a trail. */
const GIVEN_BY = new Map(
  ACHIEVEMENTS.flatMap(({ id, reward }) => [reward.title, reward.trail].map((gift) => [gift as string, id] as const)),
);

const isOwned = (gift: string) => FREE.includes(gift) || isAchieved(GIVEN_BY.get(gift) ?? "");

/** The free one first, then as they are achieved. */
function owned<Id extends string>(kind: "title" | "trail", free: Id): Id[] {
  const given = ACHIEVEMENTS.filter(({ id, reward }) => reward[kind] && isAchieved(id));
  return [free, ...given.map(({ reward }) => reward[kind] as Id)];
}

export const titlesOwned = (): TitleId[] => owned<TitleId>("title", "supporter");
export const trailsOwned = (): TrailId[] => owned<TrailId>("trail", "starlight");

/** The words of a title; none for an id from elsewhere that is no title. */
export function titleLabel(id: string): string {
  return Object.hasOwn(TITLES, id) ? TITLES[id as TitleId] : "";
}

/** Wears a title that the pilot owns, else none. */
export function setTitle(id: string): void {
  progress.title = titleLabel(id) && isOwned(id) ? id : "";
  ops.saveProgress();
}

/** Draws shots with a trail that the pilot owns, else in the gun's own colour. */
export function setTrail(id: string): void {
  live().trail = Object.hasOwn(TRAILS, id) && isOwned(id) ? id : "";
  ops.saveProgress();
}

/** The record may name one that is not, or no longer, the pilot's. */
export function wornTrail(): ShotTrail | null {
  const id = live().trail ?? "";
  return Object.hasOwn(TRAILS, id) && isOwned(id) ? TRAILS[id as TrailId] : null;
}

publishReading("__virizaTrailTint", () => wornTrail()?.color ?? null);
publishReading("__virizaTrailRainbow", () => wornTrail()?.rainbow ?? null);
