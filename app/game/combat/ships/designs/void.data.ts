/** Void Skimmer: a thin, manta-shaped hull with a tail spike and two glowing discs in its wings. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0.02, lathe: [[[-0.8, 0.08], [-0.6, 0.15], [-0.1, 0.2], [0.4, 0.19], [0.75, 0.12], [0.98, 0.0001]], 1.1, 0.62, 40] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0, 0.46], [0.14, 0.62], [0.78, 0.2], [1.55, -0.74], [0.98, -0.4], [0.5, -0.72], [0, -0.58]], thickness: 0.14, taper: 0.55, b: 0.05, y: -0.01, flat: 0.55 };
// biome-ignore format: one part per line
const engine = { p: [0.28, 0, -0.67], length: 0.4, radius: 0.12, m: true } as const;

// biome-ignore format: one part per line
export const voidSkimmer: ShipDesign = {
  name: "Void Skimmer",
  enhancedEngineColor: 0x2fe0c0,
  materials: {
    navy: [0x1a2738, 0.6, 0.32, "hull"],
    steel: [0x3a4a5e, 0.6, 0.3, "hull"],
    frame: [0x111824, 0.7, 0.3, "plain"],
    glass: [0x0c3a48, 0.2, 0.05, "glass"],
    neon: [0x5cf2ff, 0, 0.4, "neon"],
    core: [0x1f8fa8, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    wingPlate(wing, "navy"),
    ["lathe", body.lathe, "steel", { p: [0, body.y, 0] }],
    ["lathe", [[[-1.35, 0.0001], [-1.1, 0.02], [-0.75, 0.05], [-0.5, 0.07], [-0.45, 0.0001]], 1, 0.8, 20], "steel", { p: [0, 0.02, 0] }],
    ...canopy(0.85, 0.5, 0.1, 0.36),
    ["plate", [[[0.78, 0.21], [1.53, -0.7], [1.46, -0.66], [0.77, 0.13]], 0.006, 0], "neon", { ...placeOnWing(wing, 0.0), m: true, b: 0.002 }],
    ["torus", [0.18, 0.02, 40, 8], "neon", { p: [0.62, 0.036, -0.16], r: [Math.PI / 2, -0.036, 0], m: true }],
    ["disc", [0.18, 36], "core", { p: [0.62, 0.038, -0.16], r: [-Math.PI / 2, 0.036, 0], m: true }],
    ["engine", [0.4, 0.12, "steel", 0x5cf2ff], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      bands: [0.66],
      hatches: [-0.42, -0.56],
      vents: [-0.2, -0.34],
      antenna: -0.5,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.9, -0.04], [1.2, -0.42], [1.04, -0.34], [0.88, -0.24]], surface: "steel" },
      ],
      wingtip: [1.57, -0.02, -0.72],
    }),
  ],
};
