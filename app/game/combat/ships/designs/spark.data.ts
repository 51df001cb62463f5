/** Comet Skiff: a short hull under a golden crescent wing, with one huge engine. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet, edgeStrip } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.02, 0.24], [-0.85, 0.3], [-0.3, 0.31], [0.25, 0.27], [0.7, 0.17], [1.0, 0.07], [1.13, 0.0001]], 0.95, 0.78, 40] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.1, 0.62], [0.3, 0.56], [0.5, 0.43], [0.68, 0.25], [0.83, 0.02], [0.95, -0.24], [1.04, -0.54], [1.09, -0.8], [1.1, -1.02], [1.02, -0.84], [0.9, -0.66], [0.74, -0.53], [0.56, -0.47], [0.36, -0.48], [0.15, -0.55]], thickness: 0.08, taper: 0.4, b: 0.03, y: -0.04 };
// biome-ignore format: one part per line
const engine = { p: [0, 0, -1.045], length: 0.8, radius: 0.25 } as const;

// biome-ignore format: one part per line
export const spark: ShipDesign = {
  name: "Comet Skiff",
  width: 1.103,
  materials: {
    white: [0xeef0f2, 0.3, 0.36, "hull"],
    gold: [0xffb31f, 0.3, 0.38, "hull"],
    dark: [0x2a2d33, 0.6, 0.32, "hull"],
    frame: [0x2a2d33, 0.7, 0.3, "plain"],
    glass: [0x3d2a08, 0.2, 0.05, "glass"],
    neon: [0xffc247, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "white"],
    ...canopy(0.85, 0.9, 0.13, 0.28, 0.85),
    wingPlate(wing, "gold"),
    ["plate", [[[0.0, -0.42], [0.34, -0.82], [0.36, -1.12], [0.16, -1.06], [0, -0.98]], 0.025, 0], "dark", { p: [1.03, -0.06, 0.08], r: [0, 0, 1.32], m: true, b: 0.012 }],
    ["plate", [edgeStrip([[0.83, 0.02], [0.95, -0.24], [0.6, -0.4]], 0.04), 0.006], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.002 }],
    ["lathe", [[[-0.5, 0.03], [-0.36, 0.08], [0.1, 0.09], [0.34, 0.05], [0.44, 0.0001]], 1, 0.8, 24], "dark", { p: [0.3, -0.13, -0.15], m: true }],
    ["plate", [[[0.2, -0.38], [0.46, -0.86], [0.46, -1.08], [0.2, -0.98]], 0.03, 0], "gold", { r: [0, 0, Math.PI / 2], b: 0.014 }],
    ["box", [0.02, 0.01, 0.3], "neon", { p: [0, 0.243, -0.22] }],
    ["engine", [0.8, 0.25, "dark", 0xffb347], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      bands: [0.82],
      hatches: [-0.48],
      vents: [-0.3, -0.5],
      antenna: -0.62,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.44, 0.36], [0.7, 0.08], [0.76, -0.34], [0.6, -0.38], [0.44, -0.3]], surface: "dark" },
      ],
      wingtip: [1.07, -0.03, -0.46],
    }),
  ],
};
