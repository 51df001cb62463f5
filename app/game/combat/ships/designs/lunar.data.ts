/** Lunar Ranger: two silver hulls side by side, with a cockpit between them and a glowing ring behind it. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet, edgeStrip } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0.02, lathe: [[[-0.72, 0.08], [-0.6, 0.16], [-0.2, 0.23], [0.3, 0.21], [0.68, 0.13], [0.88, 0.05], [0.95, 0.0001]], 1, 0.85, 40] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.56, 0.2], [0.86, -0.02], [1.14, -0.5], [1.19, -0.92], [1.06, -0.8], [0.56, -0.72]], thickness: 0.07, taper: 0.4, b: 0.025, y: -0.02 };
// biome-ignore format: one part per line
const engine = { p: [0.52, 0, -1.125], length: 0.65, radius: 0.15, m: true } as const;

// biome-ignore format: one part per line
export const lunar: ShipDesign = {
  name: "Lunar Ranger",
  materials: {
    silver: [0xd4dbe6, 0.4, 0.34, "hull"],
    navy: [0x22314d, 0.5, 0.35, "hull"],
    frame: [0x22314d, 0.7, 0.3, "plain"],
    glass: [0x0e2a44, 0.2, 0.05, "glass"],
    neon: [0x9fd8ff, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "silver", { p: [0, body.y, 0] }],
    ["lathe", [[[-1.1, 0.14], [-0.95, 0.18], [-0.2, 0.2], [0.4, 0.17], [0.82, 0.09], [1.06, 0.0001]], 0.9, 0.9, 36], "silver", { p: [0.52, 0, 0], m: true }],
    ["plate", [[[0, 0.3], [0.3, 0.12], [0.54, 0.12], [0.54, -0.84], [0.34, -0.84], [0.16, -0.56], [0, -0.56]], 0.07, 0], "navy", { p: [0, -0.03, 0], m: true, b: 0.025 }],
    ...canopy(0.95, 0.9, 0.12, 0.3),
    wingPlate(wing, "navy"),
    ["plate", [edgeStrip([[0.86, -0.02], [1.14, -0.5], [0.6, -0.7]], 0.035), 0.006], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.002 }],
    ["torus", [0.31, 0.024, 48, 8], "neon", { p: [0, 0.02, -0.43], s: [1, 0.82, 1] }],
    ["torus", [0.33, 0.035, 48, 10], "frame", { p: [0, 0.02, -0.47], s: [1, 0.82, 1] }],
    ["plate", [[[0.12, -0.5], [0.4, -0.88], [0.4, -1.08], [0.12, -1.02]], 0.025, 0], "navy", { p: [0.52, 0, 0], r: [0, 0, Math.PI / 2], m: true, b: 0.012 }],
    ["box", [0.05, 0.03, 0.5], "navy", { p: [0.52, 0.165, 0.1], r: [0.04, 0, 0], m: true }],
    ["engine", [0.65, 0.15, "navy", 0x9fd8ff], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      bands: [0.74, -0.34],
      hatches: [-0.22, -0.1, -0.6],
      vents: [[0.7, 0, 0.12], [0.7, 0, -0.04]],
      antenna: -0.24,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.76, 0], [0.86, -0.1], [0.98, -0.34], [0.76, -0.34]], surface: "silver" },
        { on: wing, outline: [[0.76, -0.42], [1.02, -0.42], [1.1, -0.66], [0.76, -0.62]], surface: "silver" },
      ],
      wingtip: [1.18, -0.02, -0.62],
    }),
  ],
};
