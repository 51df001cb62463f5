/** The special rules of a mode's run, and what they change in the fight. Other runs have none. */
import { defenseRun } from "../../combat/carrier/defense-run";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { on } from "../../core/moments";
import { after, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { coinRaiser } from "../../core/state/earnings";
import { isBreak, presentSector } from "../../core/state/run";
import { roundUp } from "../../core/values/rounding";
import { schedule } from "../../engine/effects/timed-effects";

interface RuleEffects {
  /** So many more meteors in the sky at once. */
  meteors: number;
  /** Factors on a new meteor. */
  health: number;
  speed: number;
  coins: number;
  /** Factors on the damage that the pilot deals and takes. */
  dealt: number;
  taken: number;
  /** Factors on how often raiders are elites, and meteors of a special kind. */
  elites: number;
  kinds: number;
  /** Every kind of meteor comes, in whatever sector. */
  allKinds: boolean;
  /** Cards in an offer of perks. */
  perkCards: number;
  /** Shield charges that the carrier starts with. */
  freeCharges: number;
  /** An event that comes over every wave. */
  event: "" | "golden" | "ion";
}

export interface ModeRule {
  name: string;
  /** What it promises. */
  text: string;
  effects: Partial<RuleEffects>;
}

declare module "../../core/services" {
  interface Services {
    /** How many perk cards a break offers. */
    __perkCards: number;
  }
}

const NO_RULES: Readonly<RuleEffects> = {
  ...{ meteors: 0, health: 1, speed: 1, coins: 1, dealt: 1, taken: 1, elites: 1, kinds: 1 },
  ...{ allKinds: false, perkCards: 3, freeCharges: 1, event: "" },
};

/** Effects that multiply where two rules have the same. */
const FACTORS = ["health", "speed", "coins", "dealt", "taken", "elites", "kinds"] as const;

let inForce = NO_RULES;

/** Puts these rules into force in place of others. `toughness` is a factor on the health of new meteors besides. */
export function enforce(rules: readonly ModeRule[], toughness = 1): void {
  const total = { ...NO_RULES, health: toughness };
  for (const { effects } of rules) {
    const before = { ...total };
    Object.assign(total, effects);
    total.meteors = before.meteors + (effects.meteors ?? 0);
    for (const factor of FACTORS) total[factor] = before[factor] * (effects[factor] ?? 1);
  }
  inForce = total;
  publish("__eliteChanceMult", total.elites);
  publish("__virizaTypeChanceMult", total.kinds);
  publish("__virizaTypeUnlockAll", total.allKinds);
  publish("__perkCards", total.perkCards);
}

// Outermost of the modes: a start first does away with old rules, and an end has told of them.
wrap("startGame", "mode-rules", (next) => (request) => {
  enforce([]);
  const started = next(request);
  // The first sector's charge counts as handed out; the next ones give theirs.
  if (inForce.freeCharges === 0) Object.assign(defenseRun, { charges: 0, chargeSector: presentSector() });
  return started;
});
on("runEnded", () => {
  enforce([]);
});

wrap("getMaxActiveVirizas", "mode-rules", (next) => () => next() + inForce.meteors);

after("spawnObstacle", "mode-rules", (meteor) => {
  const { health, speed } = inForce;
  if (!meteor || (health === 1 && speed === 1)) return;
  meteor.health = meteor.maxHealth = Math.max(1, roundUp(meteor.maxHealth * health));
  meteor.speed *= speed;
  updateVirizaHealthBar(meteor);
});

wrap("applyCombatDamage", "mode-rules", (next) => (target, damage, ...rest) => {
  return next(target, damage * inForce.dealt, ...rest);
});

wrap(
  "applyPlayerDamage",
  "mode-rules",
  (next) =>
    (amount, ...rest) =>
      next(amount * inForce.taken, ...rest),
);

const raiseCoins = coinRaiser();

wrap("getRunModuleBonuses", "mode-rules", (next) => () => raiseCoins(next(), inForce.coins));

/** From a wave's start to its event, in ms. */
const EVENT_AFTER = 4000;

on("wavePrepared", () => {
  const { event } = inForce;
  if (!event) return;
  schedule(EVENT_AFTER, () => {
    if (!isBreak()) services.virizaEvents?.start(event, true);
  });
});
