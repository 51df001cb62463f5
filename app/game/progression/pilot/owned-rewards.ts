/** The titles and shot trails that achievements have unlocked, and the ones that the pilot has equipped. */
import { ops } from "../../core/operations";
import { publishGetter } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isPlainRecord } from "../record/plain-values";
import { ACHIEVEMENTS, type ShotTrail, TITLES, type TitleId, TRAILS, type TrailId } from "./achievements.data";
import { careerRecord } from "./lifetime-counters";

declare module "./lifetime-counters" {
  interface LiveProgressRecord {
    /** Achievements that have been paid, by id. */
    ach?: Record<string, 1>;
    /** Id of the equipped shot trail; empty for the gun's own colour. */
    trail?: string;
  }
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Id of the equipped title; empty for none. */
    title?: string;
  }
}

/** The paid achievements by id. Writing to it changes the record. */
export function paidAchievements(): Record<string, 1> {
  const record = careerRecord();
  if (!isPlainRecord(record.ach)) record.ach = {};
  return record.ach as Record<string, 1>;
}

export const hasAchievement = (id: string): boolean => Boolean(paidAchievements()[id]);

/** Every pilot owns these. */
const FREE: readonly string[] = ["supporter", "starlight"];
/** The achievement that unlocks each title and trail. */
const UNLOCKED_BY = new Map(
  ACHIEVEMENTS.flatMap(({ id, reward }) => [reward.title, reward.trail].map((item) => [item as string, id] as const)),
);

const isOwned = (item: string) => FREE.includes(item) || hasAchievement(UNLOCKED_BY.get(item) ?? "");

/** The titles or trails that the pilot owns: first the free one, then the others in the order of their achievements. */
function owned<Id extends string>(kind: "title" | "trail", free: Id): Id[] {
  const unlocked = ACHIEVEMENTS.filter(({ id, reward }) => reward[kind] && hasAchievement(id));
  return [free, ...unlocked.map(({ reward }) => reward[kind] as Id)];
}

export const titlesOwned = (): TitleId[] => owned<TitleId>("title", "supporter");
export const trailsOwned = (): TrailId[] => owned<TrailId>("trail", "starlight");

/** The text of a title; empty for an unknown id, which a synced record may hold. */
export function titleLabel(id: string): string {
  return Object.hasOwn(TITLES, id) ? TITLES[id as TitleId] : "";
}

/** Equips a title. An id that the pilot doesn't own removes the current one. */
export function setTitle(id: string): void {
  progress.title = titleLabel(id) && isOwned(id) ? id : "";
  ops.saveProgress();
}

/** Equips a shot trail. An id that the pilot doesn't own brings back the gun's own colour. */
export function setTrail(id: string): void {
  careerRecord().trail = Object.hasOwn(TRAILS, id) && isOwned(id) ? id : "";
  ops.saveProgress();
}

/** The equipped shot trail. Ownership is checked again here, because a synced record may name any trail. */
export function equippedTrail(): ShotTrail | null {
  const id = careerRecord().trail ?? "";
  return Object.hasOwn(TRAILS, id) && isOwned(id) ? TRAILS[id as TrailId] : null;
}

publishGetter("__virizaTrailTint", () => equippedTrail()?.color ?? null);
publishGetter("__virizaTrailRainbow", () => equippedTrail()?.rainbow ?? null);
