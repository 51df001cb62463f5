/** What the parts of the pilot's ship change, in words. Only what acts is told. */
import type { Modifiers } from "../core/records";
import { safeStorageGet } from "../core/storage";
import { KEY, loadoutBonuses } from "./ship-loadout";

type Figure = readonly [field: keyof Modifiers, name: string, show: (value: number) => string];

const signed = (value: number) => (value > 0 ? `+${value}` : String(value));
const factor = (value: number) => `${signed(Math.round(100 * (value - 1)))}%`;

/** Guns don't heat up, so their cooling is no gain. */
const FIGURES: readonly Figure[] = [
  ["armorMultiplier", "Armor", factor],
  ["fireRateMultiplier", "Fire rate", factor],
  ["damageMultiplier", "Damage", factor],
  ["virizaDamageMultiplier", "Meteor damage", factor],
  ["carrierRepair", "Carrier repair", factor],
  ["evadeChance", "Evasion", (value) => factor(1 + value)],
  ["pierceBonus", "Pierce", signed],
];

export function builderStats(loadout = safeStorageGet(KEY)): string {
  const bonuses = loadoutBonuses(loadout);
  const told = FIGURES.flatMap(([field, name, show]) => {
    const value = bonuses[field];
    return typeof value === "number" ? [`${name} ${show(value)}`] : [];
  });
  return told.join(" | ") || "No change";
}
