/** The canopy that most hulls share: a long teardrop of glass in a dark frame, with one arch over it. */
import type { PartRow, Point } from "../design";

const GLASS: readonly Point[] = [
  [-0.58, 0.0001],
  [-0.38, 0.06],
  [-0.12, 0.115],
  [0.14, 0.13],
  [0.32, 0.11],
  [0.43, 0.07],
  [0.48, 0.0001],
];
const FRAME: readonly Point[] = [
  [-0.62, 0.0001],
  [-0.4, 0.065],
  [-0.12, 0.12],
  [0.14, 0.135],
  [0.32, 0.115],
  [0.45, 0.075],
  [0.51, 0.0001],
];

/** `sx` and `sy` scale the cross-section, `length` scales the length. `y` and `z` are the position on the hull. */
export function canopy(sx: number, sy: number, y: number, z: number, length = 1): PartRow[] {
  const stretch = (profile: readonly Point[]) => profile.map(([z, radius]): Point => [z * length, radius]);
  return [
    ["lathe", [stretch(GLASS), sx, sy, 40], "glass", { p: [0, y, z] }],
    ["lathe", [stretch(FRAME), 1.05 * sx, 0.18, 40], "frame", { p: [0, y - 0.005, z] }],
    ["torus", [0.1, 0.013, 32, 8, Math.PI], "frame", { p: [0, y, z + 0.1 * length], s: [1.3 * sx, 1.32 * sy, 1] }],
  ];
}
