/** Where the surfaces of bodies and wings lie, so that details sit on them and follow when they are redrawn. */
import type { PartOptions, Point, Shapes, Triple } from "../design";

/** A body of revolution at a height over the ship's middle line. */
export interface Body {
  lathe: Shapes["lathe"];
  y: number;
}

/** A plate that lies in the ship's frame. */
export interface Wing {
  outline: readonly Point[];
  thickness: number;
  taper: number;
  /** Its bevel. */
  b: number;
  y: number;
  /** Factor on its height, for a wing that is all edge. */
  flat?: number;
}

function radiusAt(profile: readonly Point[], at: number): number {
  for (let i = 1; i < profile.length; i++) {
    const [z0, r0] = profile[i - 1] as Point;
    const [z1, r1] = profile[i] as Point;
    if (at >= z0 && at <= z1) return r0 + ((r1 - r0) * (at - z0)) / (z1 - z0 || 1);
  }
  return 0;
}

/** Height of a body's upper surface at `at` along it and `x` beside its middle. */
export function topOf({ lathe: [profile, sx, sy], y }: Body, at: number, x = 0): number {
  const radius = radiusAt(profile, at);
  return y + sy * Math.sqrt(Math.max(0, radius * radius - (x / sx) ** 2));
}

/** The +x flank of a body. */
export function sideOf({ lathe: [profile, sx], y }: Body, at: number): Triple {
  return [sx * radiusAt(profile, at), y, at];
}

/** How steeply a body's top rises toward the nose. */
export function slopeOf(body: Body, at: number): number {
  return Math.atan2(topOf(body, at + 0.05) - topOf(body, at - 0.05), 0.1);
}

/** Puts a flat part on a wing's upper surface, `lift` above it. */
export function layOn({ thickness, taper, b, y, flat = 1 }: Wing, lift: number): PartOptions {
  const half = (thickness / 2 + b) * flat;
  return { p: [0, y + half + lift, 0], r: [0, 0, -Math.atan(half * taper)] };
}

/** The wing itself, on both sides. */
export function wingPlate({ outline, thickness, taper, b, y, flat = 1 }: Wing, surface: string) {
  return ["plate", [outline, thickness, taper], surface, { p: [0, y, 0], s: [1, flat, 1], m: true, b }] as const;
}
