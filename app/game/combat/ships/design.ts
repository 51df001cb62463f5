/**
 * The language in which hulls are drawn: a palette and a list of simple parts.
 * +z is the nose, +y up, and the ship lies about x = 0. Lengths are model units
 * (a hull is about 3 long), angles radians, colours 24-bit numbers.
 */

export type Triple = readonly [x: number, y: number, z: number];
export type Point = readonly [number, number];

/** Painted plating with panel lines, bare metal, a canopy or self-lit trim. */
export type SurfaceKind = "hull" | "plain" | "glass" | "neon";
export type Surface = readonly [color: number, metal: number, rough: number, kind: SurfaceKind];

/** Where a part goes: scaled by `s` first, then turned by `r`, then moved to `p`. */
export interface Placing {
  p?: Triple;
  /** Turned about z first, then y, then x. */
  r?: Triple;
  s?: Triple;
}

export interface PartOptions extends Placing {
  /** Adds the part's mirror image on the other side too. */
  m?: boolean;
  /** A plate's bevel. */
  b?: number;
  /** "base": it stays with a turret's foot. */
  t?: "base";
  /** "barrel": it slides back with a turret's barrels. */
  g?: "barrel";
}

/** The simple shapes, each with its measures. */
export interface Shapes {
  /** A profile of [z, radius] swept about z; its cross-section is scaled to an ellipse by sx and sy. */
  lathe: readonly [profile: readonly Point[], sx: number, sy: number, segments?: number];
  /** A flat outline of [x, z], bevelled; with a taper it thins with the distance from x = 0. */
  plate: readonly [outline: readonly Point[], thickness: number, taper?: number];
  box: Triple;
  /** Lies along z; the first radius is the front's. */
  cyl: readonly [front: number, back: number, length: number, segments?: number];
  /** Encircles z; a part of a full turn starts on +x and goes over the top. */
  torus: readonly [radius: number, tube: number, ringSegments?: number, tubeSegments?: number, arc?: number];
  /** Faces forward. */
  disc: readonly [radius: number, segments?: number];
  ellipsoid: Triple;
}

type ShapeRow = {
  [T in keyof Shapes]: readonly [type: T, args: Shapes[T], surface: string, options?: PartOptions];
}[keyof Shapes];

/** A small lamp. */
type LightRow = readonly [type: "light", args: readonly [color: number, size: number], surface: null, PartOptions];
/** A nozzle with its shell, ring and glow; only its place and its mirror count. */
type EngineRow = readonly [
  type: "engine",
  args: readonly [length: number, radius: number, surface: string, flame: number],
  surface: null,
  Pick<PartOptions, "p" | "m" | "t" | "g">,
];

export type PartRow = ShapeRow | LightRow | EngineRow;

export interface ShipDesign {
  name: string;
  /** The order counts: the first two painted surfaces are what the pilot repaints as frame and wings. */
  materials: Readonly<Record<string, Surface>>;
  parts: readonly PartRow[];
}
