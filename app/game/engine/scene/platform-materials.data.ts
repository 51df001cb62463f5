/** The materials of the carrier platform, by their names in the model file. */

interface PlatformSurface {
  color: number;
  metalness: number;
  roughness: number;
  emissive: number;
  emissiveIntensity: number;
}

/**
 * The last two entries may be left out for surfaces that don't glow.
 */
type Row = readonly [color: number, metalness: number, roughness: number, emissive?: number, intensity?: number];

const ROWS: Readonly<Record<string, Row>> = {
  hull: [0x131b26, 0.78, 0.3],
  hullTrim: [0x1f303d, 0.82, 0.25, 0x031012, 0.12],
  deck: [0x222b38, 0.55, 0.42],
  deckTrim: [0x141d24, 0.72, 0.3],
  armor: [0x1a252e, 0.5, 0.38],
  armorLight: [0x1f2a2e, 0.42, 0.38],
  landingPad: [0x020a0c, 0.5, 0.42, 0x08716e, 0.06],
  cyan: [0x0a6f78, 0.25, 0.28, 0x16c9d8, 0.38],
  amber: [0xff8c1f, 0.24, 0.32, 0xc94b08, 0.8],
  core: [0x0b202b, 0.72, 0.25, 0x0a3541, 0.25],
  marking: [0x0c1215, 0.2, 0.6],
  hangar: [0x17232f, 0.74, 0.33],
  hangarRoof: [0x16222a, 0.68, 0.32, 0x031012, 0.1],
  hangarDoor: [0x050d13, 0.32, 0.58, 0x031018, 0.18],
};

/** The material with this name; "deck" if the name is unknown. */
export function platformSurface(name: string): PlatformSurface {
  // `Object.hasOwn` keeps names such as "constructor" from finding an inherited property instead
  // of a row.
  const row = (Object.hasOwn(ROWS, name) ? ROWS[name] : ROWS.deck) as Row;
  // Missing values become 0: "hull" gets a black emissive colour with intensity 0, while "cyan"
  // keeps its own 0x16c9d8 at 0.38.
  const [color, metalness, roughness, emissive = 0, emissiveIntensity = 0] = row;
  return { color, metalness, roughness, emissive, emissiveIntensity };
}
