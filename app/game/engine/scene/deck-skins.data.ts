/** The look of the plain deck by sector, repeating every eight sectors. */

export interface DeckSkin {
  color: number;
  /** Colour of the glowing seams. */
  emissive: number;
  /** How many times the plating texture repeats across the deck. */
  repeat: number;
  metalness: number;
  roughness: number;
}

const skin = (color: number, emissive: number, repeat: number, metalness: number, roughness: number): DeckSkin => ({
  color,
  emissive,
  repeat,
  metalness,
  roughness,
});

export const DECK_SURFACE_SKINS: readonly DeckSkin[] = [
  skin(0x1f3446, 0x28d7ff, 7.5, 0.78, 0.28),
  skin(0x253041, 0xffd166, 6.5, 0.7, 0.34),
  skin(0x173538, 0x00e5c8, 7, 0.76, 0.3),
  skin(0x3a2d18, 0xffa21a, 6, 0.72, 0.32),
  skin(0x46331f, 0xff7a1a, 7.2, 0.58, 0.44),
  skin(0x123329, 0x57ff7a, 4.2, 0.62, 0.36),
  skin(0x26313a, 0xcfe8ff, 8, 0.82, 0.24),
  skin(0x151f35, 0x6fb6ff, 2.8, 0.68, 0.42),
];
