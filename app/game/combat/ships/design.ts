/**
 * The format of ship and turret designs: a set of materials and a list of simple
 * parts. +z is forward, +y is up, and x = 0 is the middle of the ship. Lengths are
 * in model units (a hull is about 3 long), angles in radians, colours 24-bit numbers.
 */

export type Triple = readonly [x: number, y: number, z: number];
export type Point = readonly [number, number];

/** Painted plating with panel lines, bare metal, a canopy or self-lit trim. */
export type SurfaceKind = "hull" | "plain" | "glass" | "neon";
export type Surface = readonly [color: number, metal: number, rough: number, kind: SurfaceKind];

/** A part's transform: scale `s`, then rotation `r`, then position `p`. */
export interface Placement {
  p?: Triple;
  /** Applied about z first, then y, then x. */
  r?: Triple;
  s?: Triple;
}

export interface PartOptions extends Placement {
  /** Also adds a mirrored copy on the other side. */
  m?: boolean;
  /** A plate's bevel. */
  b?: number;
  /** "base": part of a turret's base, which doesn't turn. */
  t?: "base";
  /** "barrel": recoils with a turret's barrels. */
  g?: "barrel";
}

/** The simple shapes and their dimensions. */
export interface Shapes {
  /** A profile of [z, radius] points rotated about z. sx and sy scale its cross-section to an ellipse. */
  lathe: readonly [profile: readonly Point[], sx: number, sy: number, segments?: number];
  /** A flat, bevelled outline of [x, z] points. With a taper it gets thinner away from x = 0. */
  plate: readonly [outline: readonly Point[], thickness: number, taper?: number];
  box: Triple;
  /** Lies along z. */
  cyl: readonly [front: number, back: number, length: number, segments?: number];
  /** A ring around z. A partial arc starts at +x and goes over the top. */
  torus: readonly [radius: number, tube: number, ringSegments?: number, tubeSegments?: number, arc?: number];
  /** Faces +z. */
  disc: readonly [radius: number, segments?: number];
  ellipsoid: Triple;
}

type ShapeRow = {
  [T in keyof Shapes]: readonly [type: T, args: Shapes[T], surface: string, options?: PartOptions];
}[keyof Shapes];

/** A small glowing lamp. */
type LightRow = readonly [type: "light", args: readonly [color: number, size: number], surface: null, PartOptions];
/** An engine nozzle with its shell, ring and glow. It can be moved and mirrored, but not turned or scaled. */
type EngineRow = readonly [
  type: "engine",
  args: readonly [length: number, radius: number, surface: string, flame: number],
  surface: null,
  Pick<PartOptions, "p" | "m" | "t" | "g">,
];

export type PartRow = ShapeRow | LightRow | EngineRow;

export interface ShipDesign {
  name: string;
  /** Width of the player's ship, if it isn't the usual 2.6 hit radii. */
  width?: number;
  /** Replaces the engines' colour when the enhanced visuals are on, for dark hulls. */
  enhancedEngineColor?: number;
  /** The order matters: players repaint the first two materials of kind "hull" as "frame" and "wings". */
  materials: Readonly<Record<string, Surface>>;
  parts: readonly PartRow[];
}
