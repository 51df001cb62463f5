/**
 * The parts that a pilot's ship is built of, and the small bonuses that they give. No screen changes them: the record comes
 * with the pilot's account, and without one the plain parts hold.
 */

import { parseRecord, safeStorageGet, storedRecord } from "../../core/browser/storage";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { addBonuses } from "../../core/state/lookups";
import type { Modifiers } from "../../core/state/records";

const KEY = "drovanneShipBuilderV2";
/** The store is asked at most this often, in ms. */
const CHECK_MS = 1000;

/** By kind of part: what each gives. The first stands in for an unknown one. */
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

/** What a stored loadout gives; nothing while it is switched off. */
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

/** The parts of a pilot who has never had others. */
const PLAIN_LOADOUT = {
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

/** What the ship is built of. */
export function getShipBuilderLoadout(): Record<string, unknown> {
  return { ...PLAIN_LOADOUT, ...storedRecord(KEY) };
}

const loadout = {
  text: undefined as string | null | undefined,
  checkedAt: Number.NEGATIVE_INFINITY,
  armor: 1,
  /** All but the armor, which has an operation of its own. */
  bonuses: {} as Modifiers,
};

function presentLoadout(): typeof loadout {
  const now = clock.now();
  if (now - loadout.checkedAt < CHECK_MS) return loadout;
  loadout.checkedAt = now;
  const text = safeStorageGet(KEY);
  if (text !== loadout.text) {
    loadout.text = text;
    const { armorMultiplier = 1, ...bonuses } = loadoutBonuses(text);
    Object.assign(loadout, { armor: armorMultiplier, bonuses });
  }
  return loadout;
}

on("ready", () => {
  // Another window has changed it, or emptied the store.
  window.addEventListener("storage", ({ key }) => {
    if (key === KEY || key === null) loadout.checkedAt = Number.NEGATIVE_INFINITY;
  });
});

wrap("getShipAbilityModifiers", "ship-loadout", (next) => (now = clock.now()) => {
  return addBonuses(next(now), presentLoadout().bonuses);
});

wrap("getMaxArmor", "ship-loadout", (next) => (level) => {
  return Math.ceil(next(level) * presentLoadout().armor);
});
