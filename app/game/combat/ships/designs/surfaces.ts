/** Calculates positions on the surface of fuselages and wings, so that details stay attached when a design changes. */
import type { PartOptions, Point, Shapes, Triple } from "../design";

/** A fuselage: a lathe shape at height `y`. */
export interface Body {
  lathe: Shapes["lathe"];
  y: number;
}

/** A wing: a plate in the ship's local space. */
export interface Wing {
  outline: readonly Point[];
  thickness: number;
  taper: number;
  /** Bevel. */
  b: number;
  y: number;
  /** Vertical scale, for very thin wings. */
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

/** Height of a body's upper surface at z = `at`, `x` units from the centre line. */
export function topOf({ lathe: [profile, sx, sy], y }: Body, at: number, x = 0): number {
  const radius = radiusAt(profile, at);
  return y + sy * Math.sqrt(Math.max(0, radius * radius - (x / sx) ** 2));
}

/** The point on a body's +x side at z = `at`. */
export function sideOf({ lathe: [profile, sx], y }: Body, at: number): Triple {
  return [sx * radiusAt(profile, at), y, at];
}

/** The slope of a body's top, in radians; positive if it rises towards the nose. */
export function slopeOf(body: Body, at: number): number {
  return Math.atan2(topOf(body, at + 0.05) - topOf(body, at - 0.05), 0.1);
}

/** Places a flat part on a wing's upper surface, or `lift` above it. */
export function placeOnWing({ thickness, taper, b, y, flat = 1 }: Wing, lift: number): PartOptions {
  const half = (thickness / 2 + b) * flat;
  return { p: [0, y + half + lift, 0], r: [0, 0, -Math.atan(half * taper)] };
}

/** The part row of both wings. */
export function wingPlate({ outline, thickness, taper, b, y, flat = 1 }: Wing, surface: string) {
  return ["plate", [outline, thickness, taper], surface, { p: [0, y, 0], s: [1, flat, 1], m: true, b }] as const;
}
