/** The five affixes of elite raiders. */
export type AffixId = "armored" | "swift" | "volatile" | "summoner" | "shielded";

export interface AffixRow {
  id: AffixId;
  name: string;
  color: number;
  /** Health multiplier. */
  health: number;
}

/**
 * A row's health multiplies the maximum, and current health is then set to that new maximum. An
 * armored raider with a maximum of 100 therefore starts with 220 of 220.
 */
export const AFFIX: readonly AffixRow[] = [
  { id: "armored", name: "Armored", color: 0xb8c4d6, health: 2.2 },
  { id: "swift", name: "Swift", color: 0x5affc8, health: 1.4 },
  { id: "volatile", name: "Volatile", color: 0xff6a2a, health: 1.4 },
  { id: "summoner", name: "Summoner", color: 0xc07bff, health: 1.4 },
  { id: "shielded", name: "Shielded", color: 0x5f7dff, health: 1.4 },
];
