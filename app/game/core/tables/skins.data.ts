/** Sizes and colours of the deck mines. */

interface GroundHazardSkin {
  /** Factor on the size of the core. */
  scale: number;
  /** Collision radius. */
  radius: number;
  hull: number;
}

export const GROUND_HAZARD_SKINS: Readonly<Record<"plasmaMine" | "gravitySaw", GroundHazardSkin>> = {
  plasmaMine: { scale: 1.05, radius: 0.72, hull: 0x151f2c },
  gravitySaw: { scale: 1.18, radius: 0.82, hull: 0x211d2a },
};
