/** Bulwark Gunship: an armoured block with wide, blunt wings, orange plates and four engines side by side. */
import type { ShipDesign } from "../design";
import { detailSet } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.25, 0.3], [-1.18, 0.42], [-0.6, 0.46], [0.3, 0.46], [0.74, 0.37], [1.1, 0.2], [1.26, 0.14], [1.31, 0.0001]], 1.25, 0.6, 48] };
// biome-ignore format: one part per line
const hood: Body = { y: 0.18, lathe: [[[-0.24, 0.0001], [-0.1, 0.14], [0.2, 0.25], [0.5, 0.25], [0.62, 0.21], [0.63, 0.18]], 1, 0.95, 32] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.55, 0.3], [1.05, 0.3], [1.25, 0.14], [1.72, 0.02], [1.93, -0.22], [1.93, -0.62], [1.7, -0.86], [1.2, -0.8], [1.05, -0.95], [0.55, -0.95]], thickness: 0.15, taper: 0.32, b: 0.03, y: -0.03 };
// biome-ignore format: one part per line
const outer = { p: [0.62, 0.06, -1.205], length: 0.7, radius: 0.19, m: true } as const;
// biome-ignore format: one part per line
const inner = { p: [0.28, -0.06, -1.205], length: 0.7, radius: 0.19, m: true } as const;

// biome-ignore format: one part per line
export const knight: ShipDesign = {
  name: "Bulwark Gunship",
  materials: {
    metal: [0x4a515e, 0.55, 0.42, "hull"],
    armor: [0x2c313a, 0.6, 0.45, "hull"],
    orange: [0xff7a10, 0.25, 0.4, "hull"],
    glass: [0x7a3d10, 0.2, 0.05, "glass"],
    neon: [0xffa94d, 0, 0.4, "neon"],
    vent: [0x1d2026, 0.8, 0.5, "plain"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "metal"],
    ["lathe", [[[-0.85, 0.14], [-0.7, 0.22], [0.1, 0.24], [0.5, 0.19], [0.8, 0.1], [0.95, 0.09], [0.95, 0.0001]], 1, 0.8, 32], "armor", { p: [0.78, 0.02, 0.1], m: true }],
    ["plate", [[[0.64, 0.66], [0.84, 0.72], [0.98, 0.46], [0.98, 0.12], [0.93, 0.06], [0.93, -0.14], [0.98, -0.2], [0.98, -0.5], [0.84, -0.68], [0.66, -0.62], [0.57, -0.4], [0.57, 0.4]], 0.045, 0], "orange", { p: [0, 0.2, 0], m: true, b: 0.012 }],
    wingPlate(wing, "metal"),
    ["plate", [[[1.74, -0.03], [1.9, -0.22], [1.9, -0.6], [1.74, -0.78], [1.7, -0.74], [1.85, -0.58], [1.85, -0.24], [1.7, -0.06]], 0.006, 0], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.004 }],
    ["ellipsoid", [0.19, 0.15, 0.36], "glass", { p: [0, 0.19, 0.64], r: [0.2, 0, 0] }],
    ["lathe", hood.lathe, "armor", { p: [0, hood.y, 0] }],
    ...[-0.3, -0.42, -0.54, -0.66, -0.78].map((z) => ["box", [0.42, 0.03, 0.055], "vent", { p: [0, 0.275, z], r: [0.35, 0, 0] }] as const),
    ["engine", [0.7, 0.19, "armor", 0xffa94d], null, outer],
    ["engine", [0.7, 0.19, "armor", 0xffa94d], null, inner],
    ...detailSet({
      trim: "vent",
      body,
      bands: [0.98, -1.0],
      hatches: [-1.06, -0.95, 1.04],
      vents: [[1.02, 0.04, 0.2], [1.02, 0.04, 0.04]],
      mast: hood,
      antenna: 0.24,
      engines: [outer, inner],
      decals: [
        { on: wing, outline: [[1.1, 0.12], [1.36, 0.02], [1.36, -0.34], [1.1, -0.34]], surface: "armor" },
        { on: wing, outline: [[1.1, -0.42], [1.56, -0.42], [1.5, -0.72], [1.16, -0.7]], surface: "armor" },
      ],
      wingtip: [1.95, -0.03, -0.22],
    }),
  ],
};
