/**
 * The ship builder's parts and their small bonuses. No screen edits them any more: the loadout comes with the pilot's
 * account, and new pilots have the default parts.
 */

import { parseRecord, safeStorageGet, storedRecord } from "../../core/browser/storage";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { addBonuses } from "../../core/state/lookups";
import type { Modifiers } from "../../core/state/records";

const KEY = "drovanneShipBuilderV2";
/** Minimum time between two reads of the storage, in ms. */
const CHECK_MS = 1000;

/** The bonuses of each part, by category. An unknown part counts as the first of its category. */
const SHIP_BUILDER_PARTS = {
  body: {
    sleek: { armorMultiplier: 0.95 },
    heavy: { armorMultiplier: 1.18 },
    delta: { armorMultiplier: 0.98 },
    carrier: { armorMultiplier: 1.1, carrierRepair: 1.08 },
  },
  wings: {
    short: { fireRateMultiplier: 1.02 },
    wide: { pierceBonus: 1 },
    fang: { damageMultiplier: 1.05 },
    ring: { heatCooling: 1.08 },
  },
  cockpit: { blue: {}, gold: {}, green: {}, red: {} },
  engine: {
    ion: {},
    solar: { damageMultiplier: 1.03 },
    void: { evadeChance: 0.03 },
    toxic: { virizaDamageMultiplier: 1.05 },
  },
} as const satisfies Record<string, Record<string, Modifiers>>;

/** The bonuses of a stored loadout; none if it is disabled. */
export function loadoutBonuses(text: string | null): Modifiers {
  const stored = parseRecord(text);
  if (stored.enabled === false) return {};
  const bonuses: Modifiers = {};
  for (const [kind, parts] of Object.entries(SHIP_BUILDER_PARTS)) {
    const known = new Map<unknown, Modifiers>(Object.entries(parts));
    const part = known.get(stored[kind]) ?? known.values().next().value;
    addBonuses(bonuses, part ?? {});
  }
  return bonuses;
}

const DEFAULT_LOADOUT = {
  body: "sleek",
  wings: "short",
  cockpit: "blue",
  engine: "ion",
  effect: "clean",
  enabled: true,
  bodyColor: "#eaf8ff",
  accentColor: "#49f5ff",
  cockpitColor: "#49f5ff",
  engineColor: "#49f5ff",
};

export function getShipBuilderLoadout(): Record<string, unknown> {
  return { ...DEFAULT_LOADOUT, ...storedRecord(KEY) };
}

const cache = {
  text: undefined as string | null | undefined,
  checkedAt: Number.NEGATIVE_INFINITY,
  armor: 1,
  /** All except armor, which changes `getMaxArmor` instead. */
  bonuses: {} as Modifiers,
};

function currentBonuses(): typeof cache {
  const now = clock.now();
  if (now - cache.checkedAt < CHECK_MS) return cache;
  cache.checkedAt = now;
  const text = safeStorageGet(KEY);
  if (text !== cache.text) {
    cache.text = text;
    const { armorMultiplier = 1, ...bonuses } = loadoutBonuses(text);
    Object.assign(cache, { armor: armorMultiplier, bonuses });
  }
  return cache;
}

on("ready", () => {
  // Another tab has changed the loadout, or cleared the storage (then `key` is null).
  window.addEventListener("storage", ({ key }) => {
    if (key === KEY || key === null) cache.checkedAt = Number.NEGATIVE_INFINITY;
  });
});

wrap("getShipAbilityModifiers", "ship-loadout", (next) => (now = clock.now()) => {
  return addBonuses(next(now), currentBonuses().bonuses);
});

wrap("getMaxArmor", "ship-loadout", (next) => (level) => {
  return Math.ceil(next(level) * currentBonuses().armor);
});
