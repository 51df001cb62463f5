/*
 * Checks which bonuses a stored loadout text yields, also when it is missing, corrupt or disabled.
 */
import { expect, test } from "vitest";
import { loadoutBonuses } from "./ship-loadout";

/**
 * The first body and wings; the first cockpit and engine add nothing.
 */
const PLAIN = { armorMultiplier: 0.95, fireRateMultiplier: 1.02 };

// "toString" counts as unknown because parts are looked up in a Map, without inherited names.
test.each([
  ["no stored loadout", null, PLAIN],
  ["a corrupt loadout", "{", PLAIN],
  ["an unknown body", '{"body":"toString","engine":"void"}', { ...PLAIN, evadeChance: 0.03 }],
  [
    "a carrier body",
    '{"body":"carrier","wings":"fang","engine":"solar"}',
    { armorMultiplier: 1.1, carrierRepair: 1.08, damageMultiplier: 1.05 * 1.03 },
  ],
  ["a disabled loadout", '{"body":"heavy","enabled":false}', {}],
])("%s has the right bonuses", (_, text, bonuses) => {
  expect(loadoutBonuses(text)).toEqual(bonuses);
});
