/** Applies the special rules of daily and endless runs. Campaign runs have none. */
import { defenseRun } from "../../combat/carrier/defense-state";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { on } from "../../core/moments";
import { after, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { raiseCoins } from "../../core/state/earnings";
import { currentSector, isBetweenWaves } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { schedule } from "../../engine/effects/timed-effects";
import type { EventId } from "../events/events.data";

interface RuleEffects {
  /** How many more meteors may be in the sky at once. */
  meteors: number;
  /** Factors on the health and speed of new meteors. */
  health: number;
  speed: number;
  /** Factor on all coins. */
  coins: number;
  /** Factors on the damage that the pilot deals and takes. */
  dealt: number;
  taken: number;
  /** Factors on the chance of elite raiders, and of special kinds of meteors. */
  elites: number;
  kinds: number;
  /** All kinds of meteors can appear in every sector. */
  allKinds: boolean;
  /** How many perks are offered in a break. */
  perkCards: number;
  /** Shield charges that the carrier starts with. */
  freeCharges: number;
  /** A sector event that happens in every wave. */
  event: "" | EventId;
}

export interface ModeRule {
  name: string;
  /** Tells the player what the rule does. */
  text: string;
  effects: Partial<RuleEffects>;
}

declare module "../../core/services" {
  interface Services {
    /** How many perks are offered in a break. */
    __perkCards: number;
  }
}

const NO_RULES: Readonly<RuleEffects> = {
  meteors: 0,
  health: 1,
  speed: 1,
  coins: 1,
  dealt: 1,
  taken: 1,
  elites: 1,
  kinds: 1,
  allKinds: false,
  perkCards: 3,
  freeCharges: 1,
  event: "",
};

/** If two rules share one of these effects, their factors are multiplied. */
const FACTORS = ["health", "speed", "coins", "dealt", "taken", "elites", "kinds"] as const;

let activeRules = NO_RULES;

/** Replaces the active rules. `toughness` is an additional factor on the health of new meteors. */
export function applyModeRules(rules: readonly ModeRule[], toughness = 1): void {
  const total = { ...NO_RULES, health: toughness };
  for (const { effects } of rules) {
    const before = { ...total };
    Object.assign(total, effects);
    total.meteors = before.meteors + (effects.meteors ?? 0);
    for (const factor of FACTORS) total[factor] = before[factor] * (effects[factor] ?? 1);
  }
  activeRules = total;
  publish("__eliteChanceMult", total.elites);
  publish("__virizaTypeChanceMult", total.kinds);
  publish("__virizaTypeUnlockAll", total.allKinds);
  publish("__perkCards", total.perkCards);
}

// Further out than the two modes' own layers: this clears the old rules before a mode applies its new ones.
wrap("startGame", "mode-rules", (next) => (request) => {
  applyModeRules([]);
  const started = next(request);
  // Takes away the first sector's charge by marking it as already given. Later sectors give theirs as usual.
  if (activeRules.freeCharges === 0) Object.assign(defenseRun, { charges: 0, chargeSector: currentSector() });
  return started;
});
on("runEnded", () => applyModeRules([]), { order: "last" });

wrap("getMaxActiveVirizas", "mode-rules", (next) => () => next() + activeRules.meteors);

after("spawnObstacle", "mode-rules", (meteor) => {
  const { health, speed } = activeRules;
  if (!meteor || (health === 1 && speed === 1)) return;
  meteor.health = meteor.maxHealth = Math.max(1, roundUp(meteor.maxHealth * health));
  meteor.speed *= speed;
  updateVirizaHealthBar(meteor);
});

wrap("applyCombatDamage", "mode-rules", (next) => (target, damage, ...rest) => {
  return next(target, damage * activeRules.dealt, ...rest);
});

wrap(
  "applyPlayerDamage",
  "mode-rules",
  (next) =>
    (amount, ...rest) =>
      next(amount * activeRules.taken, ...rest),
);

wrap("getRunModuleBonuses", "mode-rules", (next) => () => raiseCoins(next(), activeRules.coins));

/** Time from the start of a wave to its event. */
const EVENT_DELAY_MS = 4000;

on("wavePrepared", () => {
  const { event } = activeRules;
  if (!event) return;
  schedule(EVENT_DELAY_MS, () => {
    if (!isBetweenWaves()) services.virizaEvents?.start(event, true);
  });
});
