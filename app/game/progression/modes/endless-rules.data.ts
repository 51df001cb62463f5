/** The rules of the endless run; each week has two. Reordering them changes which week gets which. */
import type { ModeRule } from "./mode-rules";

/**
 * `rulesFor` picks two different positions from this list by hash and moves the second one on if
 * both are equal, so the number of rules matters as much as their order. Both rules apply at once,
 * and again after each cleared sector. An effect that a rule leaves out is simply absent, whereas
 * `freeCharges: 0` is a real setting.
 */
export const ENDLESS_RULES = {
  storm: { name: "Viriza Storm", text: "+3 meteors in the sky at once.", effects: { meteors: 3 } },
  heavy: { name: "Heavy Rocks", text: "Virizas have +40% health, +30% coins.", effects: { health: 1.4, coins: 1.3 } },
  fast: { name: "Fast Fall", text: "Virizas fall 25% faster.", effects: { speed: 1.25 } },
  elite: { name: "Elite Week", text: "Twice as many elite enemies.", effects: { elites: 2 } },
  strange: {
    name: "Strange Skies",
    text: "New meteor types from sector 1, twice as often.",
    effects: { kinds: 2, allKinds: true },
  },
  glass: {
    name: "Glass Cannon",
    text: "+30% damage, your ship takes +30% damage.",
    effects: { dealt: 1.3, taken: 1.3 },
  },
  perks: { name: "Perk Rain", text: "Perk choices show 4 cards.", effects: { perkCards: 4 } },
  lean: {
    name: "Lean Carrier",
    text: "No free shield charge, +25% coins.",
    effects: { coins: 1.25, freeCharges: 0 },
  },
} as const satisfies Record<string, ModeRule>;

/**
 * `rulesFor` casts to this type, since Object.keys only yields plain strings.
 */
export type EndlessRuleId = keyof typeof ENDLESS_RULES;
