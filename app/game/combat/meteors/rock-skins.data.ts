/** The four skins of burning rocks, and the colours of their fire and smoke. */

/** A particle's colours at its start, at 40 % of its life and at its end. */
export type RampRow = readonly [birth: number, middle: number, end: number];

export interface RockSkin {
  name: "rock" | "iron" | "ice" | "molten";
  fire: RampRow;
  smoke: RampRow;
  glow: number;
  /** It has an emissive texture for glowing cracks. */
  hasEmbers?: boolean;
}

export const ROCK_SKINS: readonly RockSkin[] = [
  {
    name: "rock",
    fire: [0xffe9a0, 0xff7a1a, 0x4a1606],
    smoke: [0x6a5a4a, 0x38312c, 0x15120f],
    glow: 0xff8a2a,
  },
  {
    name: "iron",
    fire: [0xffffff, 0xffc060, 0x7a2c10],
    smoke: [0x70707a, 0x3c3c44, 0x17171b],
    glow: 0xffcf80,
  },
  {
    name: "ice",
    fire: [0xd0f2ff, 0x62c8ff, 0x1a4a8a],
    smoke: [0x9cc0da, 0x5f88aa, 0x2c4660],
    glow: 0x9fe6ff,
  },
  {
    name: "molten",
    fire: [0xffe08a, 0xff4a10, 0x3a0700],
    smoke: [0x3a2a24, 0x1e1614, 0x0c0908],
    glow: 0xff5a18,
    hasEmbers: true,
  },
];
