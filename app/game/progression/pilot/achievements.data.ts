/** The table of achievements and their rewards: coins, titles for the pilot and colours for shot trails. */

/**
 * The value that an achievement is based on. Most are lifetime counters; see achievement-measures.ts for the others.
 */
export type Measure =
  | "runs"
  | "meteors"
  | "raiders"
  | "elites"
  | "bosses"
  | "waves"
  | "salvos"
  | "perks"
  | "missions"
  | "dashes"
  | "dailyPlayed"
  | "dailyCleared"
  | "sector"
  | "combo"
  | "endless"
  | "level"
  | "weapons"
  | "weaponLevel"
  | "logins";

/** Shown next to the pilot's name. */
export const TITLES = {
  rookie: "Rookie",
  "viriza-breaker": "Viriza Breaker",
  "rock-crusher": "Rock Crusher",
  "star-sweeper": "Star Sweeper",
  "boss-hunter": "Boss Hunter",
  "boss-slayer": "Boss Slayer",
  "deep-diver": "Deep Diver",
  "abyss-walker": "Abyss Walker",
  legend: "Legend",
  "endless-ace": "Endless Ace",
  "daily-regular": "Daily Regular",
  "daily-champion": "Daily Champion",
  "ace-pilot": "Ace Pilot",
  veteran: "Veteran",
  arsenal: "Arsenal Master",
  "combo-master": "Combo Master",
  "elite-hunter": "Elite Hunter",
  "salvo-expert": "Salvo Expert",
  loyal: "Loyal Pilot",
  supporter: "Supporter",
} as const;

/**
 * Taken from the keys of `TITLES`, so a reward that names an unknown title fails to compile. The
 * id, not the text, is what `progress.title` holds, so after a key is renamed, a record that still
 * has the old id no longer matches.
 */
export type TitleId = keyof typeof TITLES;

/**
 * How a trail looks and what it is called. The name also goes into the notice, as in "Gold shot
 * trail", so it should read well before those words.
 */
export interface ShotTrail {
  name: string;
  /**
   * Red, green and blue in one number, two hex digits each: 0xffc94a is 255, 201 and 74. It is
   * required even for a trail with a `rainbow`.
   */
  color: number;
  /** Colours to cycle through instead. */
  rainbow?: readonly number[];
}

/**
 * `satisfies` checks each entry against `ShotTrail` but keeps the exact keys. With a plain
 * `Record<string, ShotTrail>` annotation, `TrailId` would widen to string and misspelled trails
 * would compile. No row of `ACHIEVEMENTS` grants `starlight`, nor the title `supporter`.
 */
export const TRAILS = {
  gold: { name: "Gold", color: 0xffc94a },
  crimson: { name: "Crimson", color: 0xff3b4f },
  violet: { name: "Violet", color: 0xb86bff },
  emerald: { name: "Emerald", color: 0x34e08a },
  ice: { name: "Ice", color: 0xbfefff },
  solar: { name: "Solar", color: 0xff8a1f },
  starlight: {
    name: "Starlight (supporter)",
    color: 0xffe9a8,
    rainbow: [0xff5a7a, 0xffb347, 0xffe066, 0x6dff9e, 0x5ad1ff, 0xb98bff],
  },
} as const satisfies Record<string, ShotTrail>;

/**
 * Because this is the exact set of keys, the notice can read `TRAILS[trail].name` without a check
 * for a missing entry.
 */
export type TrailId = keyof typeof TRAILS;

/**
 * One rule of the form "when this measure reaches this target, pay this reward". `check` treats a
 * row as due if its id has no paid mark and its value is at or above the target, so a counter that
 * jumps past the target still counts. The published list holds copies of the rows, each with a
 * `cur` function added.
 */
export interface AchievementRow {
  /**
   * Must be unique and stay the same for good. It is the key of the paid mark in the pilot's
   * record and part of the key for `payOnce`, such as "achievement:boss-1". Under a new id the row
   * would look unpaid, and a pilot who reached it long ago would be due again.
   */
  id: string;
  /**
   * Heads the notice and goes along with the payment. It is separate from the title: "First
   * flight" grants the title "Rookie".
   */
  name: string;
  /**
   * States the target in words. Nothing derives it from `target`, so the two have to be changed
   * together.
   */
  desc: string;
  /**
   * Rows may share a measure to form tiers, as the four for meteors do. Each tier is judged alone,
   * without looking at the lower ones.
   */
  measure: Measure;
  /** The value at which it is achieved. */
  target: number;
  /**
   * `check` pays the coins itself, but for a title or trail it does no more than mark the id as
   * paid. Parts that are left out are dropped from the notice, while "boss-10" has all three and
   * reads: +400 coins · title "Boss Hunter" · Gold shot trail.
   */
  reward: { coins: number; title?: TitleId; trail?: TrailId };
}

/**
 * The order here is the order of payment and of the notices when one check finds several rows due.
 * A pilot who goes from 0 to 10 bosses at once gets "boss-1" and then "boss-10", 500 coins in all.
 * A row added later also reaches pilots who already meet its target: it is paid with their past
 * achievements, in the summary after loading or signing in.
 */
export const ACHIEVEMENTS: readonly AchievementRow[] = [
  {
    id: "first-run",
    name: "First flight",
    desc: "Play your first run.",
    measure: "runs",
    target: 1,
    reward: { coins: 50, title: "rookie" },
  },
  {
    id: "meteors-100",
    name: "Rock breaker",
    desc: "Destroy 100 meteors.",
    measure: "meteors",
    target: 100,
    reward: { coins: 100 },
  },
  {
    id: "meteors-1000",
    name: "Viriza breaker",
    desc: "Destroy 1,000 meteors.",
    measure: "meteors",
    target: 1000,
    reward: { coins: 300, title: "viriza-breaker" },
  },
  {
    id: "meteors-10000",
    name: "Rock crusher",
    desc: "Destroy 10,000 meteors.",
    measure: "meteors",
    target: 10000,
    reward: { coins: 1200, title: "rock-crusher", trail: "solar" },
  },
  {
    id: "meteors-50000",
    name: "Star sweeper",
    desc: "Destroy 50,000 meteors.",
    measure: "meteors",
    target: 50000,
    reward: { coins: 3000, title: "star-sweeper" },
  },
  {
    id: "raiders-100",
    name: "Raider hunter",
    desc: "Shoot down 100 enemy ships.",
    measure: "raiders",
    target: 100,
    reward: { coins: 200 },
  },
  {
    id: "elites-25",
    name: "Elite hunter",
    desc: "Shoot down 25 elite enemies.",
    measure: "elites",
    target: 25,
    reward: { coins: 400, title: "elite-hunter" },
  },
  { id: "boss-1", name: "Giant killer", desc: "Defeat a boss.", measure: "bosses", target: 1, reward: { coins: 100 } },
  {
    id: "boss-10",
    name: "Boss hunter",
    desc: "Defeat 10 bosses.",
    measure: "bosses",
    target: 10,
    reward: { coins: 400, title: "boss-hunter", trail: "gold" },
  },
  {
    id: "boss-50",
    name: "Boss slayer",
    desc: "Defeat 50 bosses.",
    measure: "bosses",
    target: 50,
    reward: { coins: 1500, title: "boss-slayer", trail: "crimson" },
  },
  { id: "waves-50", name: "Wave rider", desc: "Clear 50 waves.", measure: "waves", target: 50, reward: { coins: 250 } },
  {
    id: "sector-5",
    name: "Out of training",
    desc: "Reach sector 5.",
    measure: "sector",
    target: 5,
    reward: { coins: 150 },
  },
  {
    id: "sector-15",
    name: "Deep diver",
    desc: "Reach sector 15.",
    measure: "sector",
    target: 15,
    reward: { coins: 500, title: "deep-diver" },
  },
  {
    id: "sector-30",
    name: "Abyss walker",
    desc: "Reach sector 30.",
    measure: "sector",
    target: 30,
    reward: { coins: 1200, title: "abyss-walker", trail: "violet" },
  },
  {
    id: "sector-51",
    name: "Legend of the deck",
    desc: "Reach sector 51.",
    measure: "sector",
    target: 51,
    reward: { coins: 4000, title: "legend" },
  },
  {
    id: "combo-50",
    name: "On a roll",
    desc: "Reach a x50 combo.",
    measure: "combo",
    target: 50,
    reward: { coins: 200 },
  },
  {
    id: "combo-100",
    name: "Combo master",
    desc: "Reach a x100 combo.",
    measure: "combo",
    target: 100,
    reward: { coins: 500, title: "combo-master" },
  },
  {
    id: "salvo-100",
    name: "Salvo expert",
    desc: "Launch 100 missile salvos.",
    measure: "salvos",
    target: 100,
    reward: { coins: 400, title: "salvo-expert" },
  },
  { id: "perks-50", name: "Collector", desc: "Pick 50 perks.", measure: "perks", target: 50, reward: { coins: 250 } },
  {
    id: "missions-20",
    name: "Mission specialist",
    desc: "Complete 20 wave missions.",
    measure: "missions",
    target: 20,
    reward: { coins: 400, trail: "emerald" },
  },
  {
    id: "dash-500",
    name: "Untouchable",
    desc: "Dash 500 times.",
    measure: "dashes",
    target: 500,
    reward: { coins: 200 },
  },
  {
    id: "endless-10",
    name: "Endurance",
    desc: "Clear 10 waves in one Endless run.",
    measure: "endless",
    target: 10,
    reward: { coins: 300 },
  },
  {
    id: "endless-25",
    name: "Endless ace",
    desc: "Clear 25 waves in one Endless run.",
    measure: "endless",
    target: 25,
    reward: { coins: 800, title: "endless-ace", trail: "ice" },
  },
  {
    id: "daily-7",
    name: "Daily regular",
    desc: "Play 7 daily challenges.",
    measure: "dailyPlayed",
    target: 7,
    reward: { coins: 400, title: "daily-regular" },
  },
  {
    id: "daily-clear-10",
    name: "Daily champion",
    desc: "Clear 10 daily challenges.",
    measure: "dailyCleared",
    target: 10,
    reward: { coins: 1000, title: "daily-champion" },
  },
  {
    id: "pilot-20",
    name: "Ace pilot",
    desc: "Reach pilot level 20.",
    measure: "level",
    target: 20,
    reward: { coins: 500, title: "ace-pilot" },
  },
  {
    id: "pilot-40",
    name: "Veteran",
    desc: "Reach pilot level 40.",
    measure: "level",
    target: 40,
    reward: { coins: 1500, title: "veteran" },
  },
  {
    id: "arsenal",
    name: "Arsenal master",
    desc: "Own all 10 weapons.",
    measure: "weapons",
    target: 10,
    reward: { coins: 1000, title: "arsenal" },
  },
  {
    id: "weapon-25",
    name: "Overdrive",
    desc: "Upgrade a weapon to level 25.",
    measure: "weaponLevel",
    target: 25,
    reward: { coins: 600 },
  },
  {
    id: "login-7",
    name: "Loyal pilot",
    desc: "Claim 7 daily login rewards.",
    measure: "logins",
    target: 7,
    reward: { coins: 300, title: "loyal" },
  },
];
