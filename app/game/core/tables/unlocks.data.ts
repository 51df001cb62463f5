/** Features that a new pilot unlocks one by one. `isUnlocked()` in state/unlocks.ts checks them. */
export interface UnlockRow {
  id:
    | "checkpoint"
    | "directives"
    | "routes"
    | "salvo"
    | "perks"
    | "carrier"
    | "daily"
    | "endless"
    | "missions"
    | "talents";
  text: string;
  /** Unlocks when the pilot reaches this sector, from 1. */
  sector?: number;
  /** Unlocks at this pilot level. */
  pilot?: number;
}

/** Announced together in one message when a sector begins. */
export const SECTOR_UNLOCKS: readonly UnlockRow[] = [
  { id: "checkpoint", sector: 3, text: "Unlocked: Shop, Repair and expedition events at checkpoints." },
  { id: "directives", sector: 4, text: "Unlocked: mission directives. Complete them for bonus coins." },
  { id: "routes", sector: 5, text: "Unlocked: sector routes, fleet roles and expedition modes." },
];

/** Announced in countdowns, each on its own card, in this order. */
export const UNLOCK_CARDS: readonly (UnlockRow & { title: string; touchText?: string })[] = [
  {
    id: "salvo",
    sector: 2,
    title: "Missile Salvo",
    text: "Press F (or the SALVO button on phones) to launch 6 heavy missiles at the biggest threats. Recharges in 14 seconds.",
    touchText: "Tap SALVO to launch 6 heavy missiles at the biggest threats. Recharges in 14 seconds.",
  },
  {
    id: "perks",
    sector: 3,
    title: "Perks",
    text: "After every wave you clear, pick 1 of 3 perks. They stack until the end of the run.",
  },
  {
    id: "carrier",
    sector: 4,
    title: "Carrier Defense",
    text: "Between waves, spend coins on repairs, shield charges or deck turrets. Tap SHIELD above the carrier gauge to raise a dome that blocks every impact.",
  },
  {
    id: "daily",
    sector: 3,
    title: "Daily Challenge",
    text: "A new challenge every day on the Play page: one sector and a special rule, the same for every pilot. Ranked in the leaderboard.",
  },
  {
    id: "endless",
    sector: 4,
    title: "Endless Mode",
    text: "A new mode on the Play page: start at sector 1 and see how many waves you can hold. Ranked every week.",
  },
  {
    id: "missions",
    sector: 5,
    title: "Wave Missions",
    text: "Some waves now come with a mission. Complete it for bonus coins and a better perk choice.",
  },
  {
    id: "talents",
    pilot: 3,
    title: "Pilot Talents",
    text: "Each pilot level gives a talent point. Spend them on the Pilot & routes page.",
  },
];
