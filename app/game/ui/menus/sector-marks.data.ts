/** SVG paths that decorate the planets on the star chart. The planet has a radius of 8 and its centre at 0, 0. */
const SECTOR_MARKS: readonly string[] = [
  // The first six sectors
  "M-13-6A14 14 0 0 1 13-6M-13 6A14 14 0 0 0 13 6", // Orbital Gate
  "M-17 5A18 5-16 0 0 17-5M-14 9A18 5-16 0 0 18 0", // Neon Belt
  "M0-12v-4M0 12v4M-12 0h-4M12 0h4M8.5-8.5l3-3M-8.5 8.5l-3 3M8.5 8.5l3 3M-8.5-8.5l-3-3", // Red Dwarf Field
  "M13-14l-3 5h5l-3 6M-13 2l-3 5h5l-3 6", // Ion Tempest
  "M11-14a4 4 0 1 0 5 5M-15 5a3 3 0 1 0 4 4M14 10h.1M-12-10h.1", // Moon Graveyard
  "M-18 4A19 5-10 1 0 18-4A19 5-10 0 1-18 4M-11-5A12 12 0 0 1 11-5", // Black Hole Core
  // Ten themes that repeat from the seventh sector on
  "M-12-9h-4v18h4M12-9h4v18h-4", // Solar Shipyard
  "M13-14l3 4-3 4-3-4zM-13 5l3 4-3 4-3-4z", // Crystal Relay
  "M-15-13l7 7M-15-6l7-7M8 13l7-7M8 6l7 7", // Pirate Drift
  "M-16-11q4-5 8 0t8 0 8 0 8 0M-12 13q4-5 8 0t8 0 8 0", // Aurora Runway
  "M-15-8v-7h7M15-8v-7h-7M-15 8v7h7M15 8v7h-7", // Titan Dock
  "M8-8l9-9M3-12l6-6M12-3l6-6", // Comet Foundry
  "M9-14l3 5 3-5M-15 6l3 5 3-5M10 9l2 4 2-4", // Ghost Armada
  "M9-9a13 13 0 0 1 0 18M13-13a19 19 0 0 1 0 26", // Quantum Wake
  "M12-17l-3 7M16-10l-2 5M-13 4l-3 7M-8 11l-2 5", // Viriza Forge
  "M-17 6A18 6-18 0 0 17-6", // Jupiter Slipstream
];

/** The path for a sector. The first sector is 1. */
export function sectorMark(sector: number): string {
  return SECTOR_MARKS[sector <= 6 ? sector - 1 : 6 + ((sector - 7) % 10)] as string;
}
