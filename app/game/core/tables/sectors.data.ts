/** The 51 sectors of the campaign and their modifiers. */
export interface SectorModifier {
  id: string;
  name: string;
  description: string;
  /** Factors on how often raiders, meteors, coins and support from the carrier appear. */
  enemyRate: number;
  virizaRate: number;
  coinRate: number;
  pickupRate?: number;
  /** Additional weapon damage, as a fraction. */
  damageBonus?: number;
  /** Additional combo score, as a fraction. */
  scoreBonus?: number;
}

export interface SectorRow {
  name: string;
  /** Colour of background and fog. */
  sky: number;
  /** Colour of the deck if the carrier model is missing. */
  ground: number;
  /** The main colour. */
  ring: number;
  accent: number;
  /** Milliseconds between two meteors, before factors. */
  spawnEvery: number;
  /** Only for the console. The speed of meteors is in progression/balance/curves.ts. */
  obstacleSpeed: number;
  /** Shown when the sector begins. */
  message: string;
  /** Id of the modifier. The default is "standard". */
  modifier?: string;
}

/** The colonists' destination. The gate to it is the last sector. */
const COLONY_NAME = "Talmera";
export const GATE_NAME = `${COLONY_NAME} Gate`;

export const SECTOR_MODIFIERS: readonly SectorModifier[] = [
  {
    id: "standard",
    name: "Standard Patrol",
    description: "Balanced enemy and meteor pressure.",
    enemyRate: 1,
    virizaRate: 1,
    coinRate: 1,
  },
  {
    id: "virizaSurge",
    name: "Viriza Surge",
    description: "More meteors, better combo scoring.",
    enemyRate: 0.9,
    virizaRate: 1.32,
    coinRate: 1,
    scoreBonus: 0.12,
  },
  {
    id: "raiderAmbush",
    name: "Raider Ambush",
    description: "More enemy ships attack the deck.",
    enemyRate: 1.45,
    virizaRate: 0.92,
    coinRate: 1,
  },
  {
    id: "salvageRoute",
    name: "Salvage Route",
    description: "Rare high-value salvage caches and better support pickups.",
    enemyRate: 0.95,
    virizaRate: 0.95,
    coinRate: 0.42,
    pickupRate: 1.45,
  },
  {
    id: "thermalStorm",
    name: "Thermal Storm",
    description: "Weapons heat faster but hit harder.",
    enemyRate: 1.05,
    virizaRate: 1.05,
    coinRate: 1,
    damageBonus: 0.18,
  },
  {
    id: "armorDraft",
    name: "Armor Draft",
    description: "Armor pickups appear more often.",
    enemyRate: 1,
    virizaRate: 1,
    coinRate: 1,
    pickupRate: 1.7,
  },
];

const FIRST_SECTORS: readonly SectorRow[] = [
  {
    name: "Orbital Gate",
    sky: 0x020711,
    ground: 0x10192e,
    ring: 0x49f5ff,
    accent: 0xffd166,
    spawnEvery: 1500,
    obstacleSpeed: 0.075,
    message: "Sector 1: defend the orbital gate.",
  },
  {
    name: "Neon Belt",
    sky: 0x05091f,
    ground: 0x15123a,
    ring: 0x8c7dff,
    accent: 0xff8bd1,
    spawnEvery: 1250,
    obstacleSpeed: 0.095,
    message: "Sector 2: weave through the neon asteroid belt.",
  },
  {
    name: "Red Dwarf Field",
    sky: 0x160411,
    ground: 0x30101f,
    ring: 0xff6b5f,
    accent: 0xffc857,
    spawnEvery: 950,
    obstacleSpeed: 0.12,
    message: "Sector 3: dodge the red dwarf debris storm.",
  },
  {
    name: "Ion Tempest",
    sky: 0x07131f,
    ground: 0x1a2b3a,
    ring: 0xa7f3ff,
    accent: 0x7df9ff,
    spawnEvery: 850,
    obstacleSpeed: 0.15,
    message: "Sector 4: survive the ion tempest.",
  },
  {
    name: "Moon Graveyard",
    sky: 0x0b1020,
    ground: 0x252735,
    ring: 0xd7e1ff,
    accent: 0xb7c6ff,
    spawnEvery: 785,
    obstacleSpeed: 0.16,
    message: "Sector 5: cross the moon graveyard.",
  },
  {
    name: "Black Hole Core",
    sky: 0x07040f,
    ground: 0x20142a,
    ring: 0xff79f2,
    accent: 0xffd34f,
    spawnEvery: 700,
    obstacleSpeed: 0.175,
    message: "Sector 6: skim the edge of the black hole core.",
  },
];

type SectorTheme = readonly [name: string, sky: number, ground: number, ring: number, accent: number, task: string];

const EXTRA_SECTOR_THEMES: readonly SectorTheme[] = [
  ["Solar Shipyard", 0x081019, 0x182534, 0xffb347, 0x49f5ff, "burn through a moving shipyard corridor"],
  ["Crystal Relay", 0x071123, 0x12263a, 0x9ee7ff, 0xff8bd1, "hold the crystal relay under pressure"],
  ["Pirate Drift", 0x130812, 0x241827, 0xff4f6d, 0xffd34f, "break through raider territory"],
  ["Aurora Runway", 0x03131a, 0x102b32, 0x34d399, 0x7df9ff, "ride the aurora runway"],
  ["Titan Dock", 0x0d1018, 0x232b35, 0xd7e1ff, 0xff9b42, "cross the titan dockyard"],
  ["Comet Foundry", 0x160a05, 0x2e1810, 0xff7a1a, 0xfff2a8, "survive the comet foundry"],
  ["Ghost Armada", 0x070816, 0x14192d, 0xbd7dff, 0x78ffe1, "push through the ghost armada"],
  ["Quantum Wake", 0x06100f, 0x132726, 0x7df9ff, 0xff8bd1, "stabilize the quantum wake"],
  ["Viriza Forge", 0x180909, 0x311b1b, 0xff4d4d, 0xffd166, "fight through the meteor forge"],
  ["Jupiter Slipstream", 0x120e05, 0x282012, 0xf0d2a0, 0x49f5ff, "surf the jupiter slipstream"],
];
const EXTRA_SECTORS = 45;

const notNegative = (value: number) => Math.max(0, Number(value) || 0);

/** Difficulty grows by this index after sector 6, more and more slowly. `rawIndex` counts the sectors since then. */
export function getSoftLateDifficultyIndex(rawIndex: number): number {
  return 2.15 * Math.log(1 + notNegative(rawIndex));
}

/** `index` 0 is sector 7. */
function getExtraSectorDifficultyCurve(index: number): { index: number; curve: number; progress: number } {
  const i = notNegative(index);
  return { index: i, curve: Math.log(i + 2), progress: Math.min(1, i / (EXTRA_SECTORS - 1)) };
}

/** Generates a sector after the sixth. The themes repeat every ten sectors, each time with different modifiers. */
function makeSector(i: number): SectorRow {
  const [name, sky, ground, ring, accent, task] = EXTRA_SECTOR_THEMES[i % 10] as SectorTheme;
  const round = Math.floor(i / 10);
  const { curve } = getExtraSectorDifficultyCurve(i);
  return {
    name: `${name} ${round + 1}`,
    sky,
    ground,
    ring,
    accent,
    spawnEvery: Math.max(360, Math.round(690 - 82 * curve)),
    obstacleSpeed: Math.min(0.29, 0.18 + 0.026 * curve),
    message: `Sector ${FIRST_SECTORS.length + 1 + i}: ${task}.`,
    modifier: SECTOR_MODIFIERS[(i + round) % SECTOR_MODIFIERS.length]?.id,
  };
}

/** All sectors. Sector n is row n − 1. */
export const LEVELS: readonly SectorRow[] = [
  ...FIRST_SECTORS,
  ...Array.from({ length: EXTRA_SECTORS - 1 }, (_, i) => makeSector(i)),
  {
    ...makeSector(EXTRA_SECTORS - 1),
    name: GATE_NAME,
    message: `Final Sector: break through to the ${GATE_NAME}.`,
  },
];
