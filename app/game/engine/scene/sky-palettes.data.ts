/** The colours of the eight skies. They repeat every eight sectors. */

export interface SkyPalette {
  /** The two cloud colours. */
  nebulaA: number;
  nebulaB: number;
  /** The bright centre of the clouds. */
  accent: number;
  starTint: number;
  /** The gas giant, its bands and its atmosphere. */
  planet: number;
  bands: number;
  atmosphere: number;
}

type Row = readonly [number, number, number, number, number, number, number];

const ROWS: readonly Row[] = [
  [0x2a5cff, 0x00d0ff, 0xffd27a, 0xcfe4ff, 0x2c4a7a, 0x8fb8e8, 0x5ab8ff],
  [0x7a2cff, 0xff4fa3, 0xffb36b, 0xf0d8ff, 0x5a2c6e, 0xd99ad0, 0xff6fb8],
  [0x00b894, 0x2d7bff, 0x9bffd9, 0xd8fff2, 0x1c5a50, 0x9be8cf, 0x5fffd0],
  [0xff5a36, 0xffb000, 0xffe29a, 0xfff0d8, 0x7a3a1c, 0xf0c080, 0xffa45a],
  [0x3a2cff, 0x00e5ff, 0xb6a8ff, 0xdfe6ff, 0x2c2c7a, 0xa8a0ff, 0x7d8bff],
  [0xc21f5b, 0x6a2cff, 0xff9ac7, 0xffe0ee, 0x6e1c3a, 0xf09ac0, 0xff6f9a],
  [0x0090ff, 0x00ffb0, 0xbaffe8, 0xd8f4ff, 0x1c4a7a, 0x9ad8ff, 0x50e0ff],
  [0xff7a00, 0xd43cff, 0xffd09a, 0xffe9d8, 0x6e3a1c, 0xffc890, 0xffaa5a],
];

export const SKY_PALETTES: readonly SkyPalette[] = ROWS.map(
  ([nebulaA, nebulaB, accent, starTint, planet, bands, atmosphere]) => ({
    nebulaA,
    nebulaB,
    accent,
    starTint,
    planet,
    bands,
    atmosphere,
  }),
);

/** The index of a sector's sky, 0 to 7; 0 for an invalid sector. */
export function skyNumber(sectorIndex: number): number {
  const count = SKY_PALETTES.length;
  return Number.isFinite(sectorIndex) ? ((Math.trunc(sectorIndex) % count) + count) % count : 0;
}

export function skyPalette(sectorIndex: number): SkyPalette {
  return SKY_PALETTES[skyNumber(sectorIndex)] as SkyPalette;
}
