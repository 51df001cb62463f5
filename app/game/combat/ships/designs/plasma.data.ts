/** Plasma Ace: a flat, beetle-shaped gunmetal hull with a white back and two long guns like horns. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet, edgeStrip } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.05, 0.24], [-0.92, 0.36], [-0.4, 0.43], [0.2, 0.4], [0.65, 0.28], [0.95, 0.12], [1.04, 0.0001]], 1.2, 0.5, 48] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.4, 0.1], [0.95, -0.12], [1.28, -0.62], [1.3, -1.06], [1.08, -0.84], [0.4, -0.9]], thickness: 0.08, taper: 0.35, b: 0.03, y: -0.03 };
// biome-ignore format: one part per line
const engine = { p: [0.3, 0, -1.0], length: 0.6, radius: 0.17, m: true } as const;

// biome-ignore format: one part per line
export const plasma: ShipDesign = {
  name: "Plasma Ace",
  width: 1.357,
  materials: {
    gun: [0x2b3138, 0.6, 0.35, "hull"],
    white: [0xe9eef0, 0.3, 0.36, "hull"],
    frame: [0x1c2026, 0.7, 0.3, "plain"],
    glass: [0x0b3a22, 0.2, 0.05, "glass"],
    neon: [0x3dff8a, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "gun"],
    ["plate", [[[0.04, 0.06], [0.2, 0.3], [0.36, 0.12], [0.42, -0.4], [0.3, -0.86], [0.12, -0.86], [0.04, -0.7]], 0.05, 0.6], "white", { p: [0, 0.17, 0], m: true, b: 0.025 }],
    ...canopy(1, 0.85, 0.12, 0.42),
    ["lathe", [[[-0.5, 0.05], [-0.4, 0.12], [0.3, 0.13], [0.62, 0.1], [0.66, 0.055], [1.3, 0.045], [1.34, 0.06], [1.46, 0.06], [1.46, 0.0001]], 1, 1, 28], "gun", { p: [0.56, -0.03, 0], m: true }],
    ["torus", [0.066, 0.014, 28, 8], "neon", { p: [0.56, -0.03, 0.82], m: true }],
    ["torus", [0.064, 0.014, 28, 8], "neon", { p: [0.56, -0.03, 1.06], m: true }],
    wingPlate(wing, "white"),
    ["plate", [edgeStrip([[0.95, -0.12], [1.28, -0.62], [0.6, -0.7]], 0.04), 0.006], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.002 }],
    ["plate", [[[0.16, -0.52], [0.48, -0.94], [0.48, -1.16], [0.16, -1.02]], 0.03, 0], "white", { r: [0, 0, Math.PI / 2], b: 0.014 }],
    ["engine", [0.6, 0.17, "gun", 0x3dff8a], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      bands: [0.86],
      hatches: [-0.1, -0.3],
      vents: [[0.69, -0.02, 0.12], [0.69, -0.02, -0.04]],
      antenna: -0.5,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.74, -0.2], [0.94, -0.28], [1.04, -0.48], [0.74, -0.48]], surface: "gun" },
        { on: wing, outline: [[0.74, -0.56], [1.08, -0.56], [1.14, -0.74], [0.74, -0.76]], surface: "gun" },
      ],
      wingtip: [1.31, -0.02, -0.7],
    }),
  ],
};
