/** Systems that a new pilot meets later, one group at a time: until then they are out of sight, and then it is told once. */
import { after, ops, wrap } from "../core/operations";
import { progress } from "../core/progress";
import { services } from "../core/services";
import { speak } from "../core/spoken";

interface UnlockRow {
  /** The furthest sector that must have been reached, from 1. */
  sector: number;
  key: "checkpoint" | "directives" | "routes";
  text: string;
}

const UNLOCKS: readonly UnlockRow[] = [
  { sector: 3, key: "checkpoint", text: "Unlocked: Shop, Repair and expedition events at checkpoints." },
  { sector: 4, key: "directives", text: "Unlocked: mission directives. Complete them for bonus coins." },
  { sector: 5, key: "routes", text: "Unlocked: sector routes, fleet roles and expedition modes." },
];

declare module "../core/progress" {
  interface ProgressRecord {
    /** Groups that the pilot has been told of, or was past when they were counted. */
    onboardingUnlocks?: Record<string, boolean>;
  }
}

/** The furthest sector that the pilot has reached, from 1. */
export function frontier(): number {
  return Math.max(1, Math.floor(services.virizaUnlocks?.reached() ?? progress.bestSector) || 1);
}

/** Whether a group is open; one that is not in the table always is. */
export function unlocked(key: string): boolean {
  return frontier() >= (UNLOCKS.find((row) => row.key === key)?.sector ?? 1);
}

/** What is new at this frontier, and which groups are told or passed from now on. */
export function newsAt(sector: number, known: Readonly<Record<string, boolean>>): { keys: string[]; text: string } {
  const opened = UNLOCKS.filter((row) => row.sector <= sector && !known[row.key]);
  // Who is past them all knows them.
  const isNews = opened.at(-1)?.sector === sector;
  return { keys: opened.map(({ key }) => key), text: isNews ? opened.map(({ text }) => text).join(" ") : "" };
}

const NOTICE_MS = 6500;

function announceUnlocks(): void {
  const sector = frontier();
  const known = progress.onboardingUnlocks ?? {};
  const { keys, text } = newsAt(sector, known);
  if (keys.length === 0) return;
  progress.onboardingUnlocks = { ...known, ...Object.fromEntries(keys.map((key) => [key, true])) };
  ops.saveProgress();
  if (!text) return;
  speak(text, NOTICE_MS);
  ops.showBanner({ id: "sectorUnlocks", about: "discovery", title: `Sector ${sector}`, text, ms: NOTICE_MS });
}

after("startGame", "sector-unlocks", (started) => {
  if (started === true) announceUnlocks();
});
after("startNextLevel", "sector-unlocks", announceUnlocks);

wrap("createMissionObjective", "sector-unlocks", (next) => (index) => (unlocked("directives") ? next(index) : null));

/** Without an offer the run keeps its route. */
wrap("pickCampaignRoutes", "sector-unlocks", (next) => (count) => (unlocked("routes") ? next(count) : []));

// By these classes the page leaves out what is still to come.
after("renderRewardChoices", "sector-unlocks", () => {
  document.body.classList.toggle("dv-early-checkpoint", !unlocked("checkpoint"));
});
after("renderMenus", "sector-unlocks", () => {
  document.body.classList.toggle("dv-early-menu", !unlocked("routes"));
});
