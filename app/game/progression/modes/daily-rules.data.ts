/** The rules of the daily challenge; each day has one. Reordering them changes which day gets which. */
import type { ModeRule } from "./mode-rules";

/**
 * `challengeFor` takes a rule by its position: with 8 rules, a shifted hash of 10 gives 10 % 8 =
 * 2, which is `heavy`. Adding or removing a rule therefore changes the days too. Each `text`
 * repeats the numbers of its `effects` by hand, such as 0.7 for "30% weaker", so change both
 * together.
 */
export const DAILY_RULES = {
  swarm: {
    name: "Viriza Swarm",
    text: "3 more meteors in the sky at once, each 30% weaker.",
    effects: { meteors: 3, health: 0.7 },
  },
  fast: { name: "Fast Fall", text: "Virizas fall 30% faster.", effects: { speed: 1.3 } },
  heavy: { name: "Heavy Rocks", text: "Virizas have +50% health. +30% coins.", effects: { health: 1.5, coins: 1.3 } },
  glass: {
    name: "Glass Cannon",
    text: "You deal 40% more damage and take 40% more.",
    effects: { dealt: 1.4, taken: 1.4 },
  },
  elite: { name: "Elite Hunt", text: "Three times as many elite enemies.", effects: { elites: 3 } },
  strange: {
    name: "Strange Skies",
    text: "Every meteor type can appear, twice as often.",
    effects: { kinds: 2, allKinds: true },
  },
  golden: { name: "Gold Rush", text: "A golden meteor shower in every wave.", effects: { event: "golden" } },
  storm: {
    name: "Ion Storm",
    text: "An ion storm in every wave: faster meteors, +50% points.",
    effects: { event: "ion" },
  },
} as const satisfies Record<string, ModeRule>;

/**
 * Comes from the keys, which `as const` keeps exact, so a new rule needs no second list.
 */
export type DailyRuleId = keyof typeof DAILY_RULES;
