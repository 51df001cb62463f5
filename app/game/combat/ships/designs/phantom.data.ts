/** Phantom Rapier: a dark, blade-like hull with forward-swept wings, and engines on two silver booms. */
import type { ShipDesign } from "../design";
import { detailSet, edgeStrip } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.0, 0.06], [-0.8, 0.14], [-0.3, 0.2], [0.3, 0.18], [0.9, 0.1], [1.35, 0.04], [1.6, 0.0001]], 1.05, 0.75, 40] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.12, -0.28], [0.62, -0.2], [1.2, 0.22], [1.56, 0.62], [1.42, 0.08], [0.9, -0.56], [0.12, -0.86]], thickness: 0.07, taper: 0.3, b: 0.025, y: -0.02 };
// biome-ignore format: one part per line
const engine = { p: [0.62, -0.02, -1.175], length: 0.7, radius: 0.14, m: true } as const;

// biome-ignore format: one part per line
export const phantom: ShipDesign = {
  name: "Phantom Rapier",
  width: 1.493,
  enhancedEngineColor: 0xff5a3c,
  materials: {
    dark: [0x3a414c, 0.7, 0.3, "hull"],
    silver: [0xc9d1db, 0.45, 0.35, "hull"],
    glass: [0x0d3a4d, 0.2, 0.05, "glass"],
    neon: [0x49e2ff, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "dark"],
    ["ellipsoid", [0.1, 0.09, 0.36], "glass", { p: [0, 0.1, 0.5], r: [0.1, 0, 0] }],
    wingPlate(wing, "dark"),
    ["plate", [edgeStrip([[0.62, -0.2], [1.2, 0.22], [0.9, -0.5]], 0.03), 0.006], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.002 }],
    ["lathe", [[[-1.0, 0.1], [-0.85, 0.14], [-0.2, 0.12], [0.3, 0.07], [0.6, 0.0001]], 0.9, 0.9, 28], "silver", { p: [0.62, -0.02, 0], m: true }],
    ["box", [0.014, 0.012, 0.6], "neon", { p: [0.62, 0.09, -0.45], r: [0.03, 0, 0], m: true }],
    ["plate", [[[0.1, -0.7], [0.42, -1.08], [0.42, -1.24], [0.1, -1.14]], 0.022, 0], "silver", { p: [0.62, -0.02, 0], r: [0, 0, 1.25], m: true, b: 0.01 }],
    ["plate", [[[0.06, 1.06], [0.42, 0.82], [0.42, 0.74], [0.08, 0.84]], 0.02, 0], "silver", { m: true, b: 0.01 }],
    ["engine", [0.7, 0.14, "dark", 0x49e2ff], null, engine],
    ...detailSet({
      trim: "dark",
      body,
      bands: [1.0],
      hatches: [0.04, -0.66],
      vents: [-0.4, -0.54],
      antenna: -0.6,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.84, -0.12], [1.16, 0.12], [1.2, -0.04], [0.86, -0.4]], surface: "silver" },
      ],
      wingtip: [1.54, -0.02, 0.56],
    }),
  ],
};
