/** Parts that turret designs share: the base, the usual barrel, and cooling fins. */
import type { PartRow, ShipDesign, Triple } from "../../design";

export interface TurretDesign extends ShipDesign {
  /** Where shots leave the barrels, in firing order; +z is forward. */
  muzzles: readonly Triple[];
}

/** Rotations that make a cylinder or ring, which lies along z, vertical. */
export const UPRIGHT: Triple = [-Math.PI / 2, 0, 0];
export const FLAT: Triple = [Math.PI / 2, 0, 0];

/** Evenly spaced angles around a circle. */
export const anglesAround = (count: number) => Array.from({ length: count }, (_, i) => (2 * Math.PI * i) / count);
export const SIDES = [1, -1] as const;

/** The base that the turret turns on. */
export function turretBase(surface: string): PartRow[] {
  return [
    ["cyl", [0.15, 0.165, 0.06, 32], surface, { r: UPRIGHT, t: "base" }],
    ["cyl", [0.168, 0.178, 0.022, 32], "dark", { r: UPRIGHT, p: [0, -0.035, 0], t: "base" }],
    ["torus", [0.152, 0.01, 36, 8], "dark", { r: FLAT, p: [0, 0.032, 0], t: "base" }],
    ["torus", [0.17, 0.004, 40, 6], "neon", { r: FLAT, p: [0, -0.02, 0], t: "base" }],
    ...anglesAround(8).map((angle): PartRow => {
      const place: Triple = [0.13 * Math.cos(angle), 0.033, 0.13 * Math.sin(angle)];
      return ["cyl", [0.008, 0.008, 0.012, 8], "dark", { r: UPRIGHT, p: place, t: "base" }];
    }),
  ];
}

interface BarrelLook {
  radius?: number;
  length?: number;
  /** Where the tube starts, along z. */
  from?: number;
  sleeve?: string;
  tube?: string;
  tip?: string;
}

/** A sleeve, a tube with three bands, and a muzzle with a ring of light. */
export function barrel(
  x: number,
  y: number,
  { radius: r = 0.022, length = 0.38, from = 0.07, sleeve = "body", tube = "dark", tip = "neon" }: BarrelLook = {},
): PartRow[] {
  const at = (share: number) => ({ p: [x, y, from + share * length] as const, g: "barrel" as const });
  return [
    ["cyl", [1.45 * r, 1.55 * r, 0.38 * length, 20], sleeve, at(0.19)],
    ["cyl", [r, 1.08 * r, length, 18], tube, at(0.5)],
    ...[0.48, 0.58, 0.68].map((share): PartRow => ["torus", [1.18 * r, 0.22 * r, 18, 6], tube, at(share)]),
    ["cyl", [1.35 * r, 1.35 * r, 0.16 * length, 16], "dark", at(0.94)],
    ["box", [2.9 * r, 0.5 * r, 0.07 * length], "dark", at(0.94)],
    ["torus", [1.3 * r, 0.2 * r, 18, 6], tip, at(1.02)],
  ];
}

/** A row of vertical fins on each side. */
export function fins(perSide: number, x: number, y: number, from: number, gap: number, surface = "dark"): PartRow[] {
  return SIDES.flatMap((side) =>
    Array.from(
      { length: perSide },
      (_, i): PartRow => ["box", [0.008, 0.055, 0.016], surface, { p: [side * x, y, from + gap * i] }],
    ),
  );
}
