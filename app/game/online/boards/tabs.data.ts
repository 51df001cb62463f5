/** The tabs of the Leaderboard page. The service ranks the pilots on each (`service/boards.ts`). */

export interface TabRow {
  /** The board's id on the service. */
  id: string;
  label: string;
  /** What the board ranks by, if not by score. */
  unit?: "sector" | "wave";
  /** Shown under the tabs. */
  note?: string;
  /** Shown while the board is empty. */
  empty: string;
  /** Shown to a signed-in pilot who isn't on the board. */
  enter: string;
  /** Label of the score on a pilot's card. */
  scoreLabel: string;
  /** The board doesn't rank the season's best score, so the card shows that as well. */
  showsSeason?: true;
  /** Also available from older services, which only have one plain list. */
  isOld?: true;
}

export const TABS = [
  {
    id: "all",
    label: "Season 1",
    note: "Season 1 started with the new scoring in October 2026: deeper sectors and clean waves are worth more. Old scores are on the Classic tab.",
    empty: "No pilots yet.",
    enter: "Finish a run to get ranked.",
    scoreLabel: "Best score",
    isOld: true,
  },
  {
    id: "week",
    label: "This week",
    empty: "No runs yet this week. Be the first!",
    enter: "Play a run this week to enter.",
    scoreLabel: "Score this week",
    showsSeason: true,
  },
  {
    id: "day",
    label: "Today",
    empty: "No runs yet today. Be the first!",
    enter: "Play a run today to enter.",
    scoreLabel: "Score this day",
    showsSeason: true,
  },
  {
    id: "sector",
    label: "Deepest sector",
    unit: "sector",
    empty: "No pilots yet.",
    enter: "Finish a run to get ranked.",
    scoreLabel: "Best score",
    isOld: true,
  },
  {
    id: "endless",
    label: "Endless (week)",
    unit: "wave",
    empty: "No Endless runs yet this week. Be the first!",
    enter: "Play an Endless run this week (Play page) to enter.",
    scoreLabel: "Score this week",
    showsSeason: true,
  },
  {
    id: "challenge",
    label: "Daily challenge",
    empty: "Nobody has played today's daily challenge yet. Be the first!",
    enter: "Play today's daily challenge (Play page) to enter.",
    scoreLabel: "Daily challenge",
    showsSeason: true,
  },
  {
    id: "classic",
    label: "Classic",
    note: "The leaderboard from before the new scoring (October 2026). These scores are kept as they were.",
    empty: "No pilots yet.",
    enter: "You had no score before the new scoring.",
    scoreLabel: "Classic best",
    showsSeason: true,
  },
] as const satisfies readonly TabRow[];

export type TabId = (typeof TABS)[number]["id"];

export const tabOf = (id: TabId): TabRow => TABS.find((row) => row.id === id) ?? TABS[0];
