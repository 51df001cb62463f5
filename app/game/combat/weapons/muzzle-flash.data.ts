/** The muzzle flash of each gun. */
import type { WeaponId } from "../../core/tables";

export interface MuzzleLook {
  /** How long the flash lasts. */
  ms: number;
  /** Colours of the flame and of its core. */
  c: number;
  k: number;
  /** Length and half the width of the flame, and size of the star-shaped glint. */
  len: number;
  w: number;
  star: number;
  /** Radius of the ring and of the puff of smoke, if there is one. */
  ring?: number;
  puff?: number;
  /** Number of sparks, or of ice shards instead. */
  sparks?: number;
  shards?: number;
  /** Adds smaller flames around the main one. */
  fire?: boolean;
}

export const MUZZLE_LOOKS: Readonly<Record<WeaponId, MuzzleLook>> = {
  pulse: { ms: 95, c: 0x49f5ff, k: 0xffffff, len: 0.16, w: 0.045, star: 0.16 },
  spark: { ms: 95, c: 0xffd84a, k: 0xffffff, len: 0.1, w: 0.04, star: 0.14, sparks: 4 },
  rail: { ms: 140, c: 0x9fc4ff, k: 0xffffff, len: 0.34, w: 0.03, star: 0.2, ring: 0.09 },
  tri: { ms: 95, c: 0xffa31a, k: 0xfff2a8, len: 0.14, w: 0.045, star: 0.13 },
  plasma: { ms: 95, c: 0x3dff8a, k: 0xd8ffe8, len: 0.1, w: 0.08, star: 0.16, puff: 0.09 },
  laser: { ms: 110, c: 0xff4d4d, k: 0xffffff, len: 0.26, w: 0.02, star: 0.15 },
  frost: { ms: 95, c: 0x9ee7ff, k: 0xffffff, len: 0.18, w: 0.06, star: 0.14, shards: 5 },
  solar: { ms: 120, c: 0xff7a1a, k: 0xffe27a, len: 0.3, w: 0.08, star: 0.2, fire: true },
  void: { ms: 95, c: 0x8c7dff, k: 0xff8bd1, len: 0.14, w: 0.05, star: 0.16, ring: 0.1 },
  nova: { ms: 130, c: 0xffc23a, k: 0xffffff, len: 0.28, w: 0.075, star: 0.22, ring: 0.12, fire: true },
};

/** Factors on the sizes in the table. */
export const SIZE_FACTORS = { len: 1.9, w: 2, star: 1.9, ring: 1.6, puff: 1.7 } as const;
