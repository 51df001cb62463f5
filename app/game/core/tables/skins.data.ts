/** Colours of plain meteors and of deck mines. */

export interface VirizaSkinRow {
  /** Picture of the surface. */
  texture: string;
  tint: number;
  glow: number;
  secondary: number;
  tail: number;
  shell: number;
  smoke: number;
  emissiveIntensity: number;
}

export const ONLINE_VIRIZA_SKINS: readonly VirizaSkinRow[] = [
  {
    texture: "assets/online-meteors/viriza-silver-a.png",
    tint: 0xcfd9e4,
    glow: 0xff8a2d,
    secondary: 0xffefbf,
    tail: 0xff6b2c,
    shell: 0x6a7486,
    smoke: 0x4a3422,
    emissiveIntensity: 0.42,
  },
  {
    texture: "assets/online-meteors/viriza-silver-b.png",
    tint: 0xb8c6d9,
    glow: 0x49f5ff,
    secondary: 0xeaf8ff,
    tail: 0x7dd3fc,
    shell: 0x44556e,
    smoke: 0x203245,
    emissiveIntensity: 0.4,
  },
  {
    texture: "assets/online-meteors/viriza-gold-a.png",
    tint: 0xffcf4a,
    glow: 0xff7a1a,
    secondary: 0xfff2ad,
    tail: 0xff5a21,
    shell: 0x7b471c,
    smoke: 0x4d2410,
    emissiveIntensity: 0.52,
  },
  {
    texture: "assets/online-meteors/viriza-gold-b.png",
    tint: 0xffd66b,
    glow: 0x57ff7a,
    secondary: 0xdfffd2,
    tail: 0xffb347,
    shell: 0x74521b,
    smoke: 0x2b3920,
    emissiveIntensity: 0.46,
  },
];

export interface GroundHazardSkin {
  /** Size factor of the mine's core. */
  scale: number;
  /** Reach of its touch. */
  radius: number;
  hull: number;
}

export const GROUND_HAZARD_SKINS: Readonly<Record<"plasmaMine" | "gravitySaw", GroundHazardSkin>> = {
  plasmaMine: { scale: 1.05, radius: 0.72, hull: 0x151f2c },
  gravitySaw: { scale: 1.18, radius: 0.82, hull: 0x211d2a },
};
