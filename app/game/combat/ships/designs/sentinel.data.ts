/** Solar Sentinel: a slim white hull between two wide solar panels in golden frames. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet } from "./detail-set";
import { type Body, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.12, 0.18], [-1, 0.24], [-0.4, 0.27], [0.3, 0.24], [0.8, 0.15], [1.2, 0.05], [1.31, 0.0001]], 1, 0.68, 44] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.2, 0.28], [0.98, 0.22], [0.98, -0.72], [0.2, -0.78]], thickness: 0.05, taper: 0, b: 0.02, y: -0.02 };
// biome-ignore format: one part per line
const engine = { p: [0.22, -0.02, -1.1], length: 0.7, radius: 0.15, m: true } as const;

// biome-ignore format: one part per line
export const sentinel: ShipDesign = {
  name: "Solar Sentinel",
  materials: {
    white: [0xf0eee8, 0.3, 0.36, "hull"],
    gold: [0xd9a43a, 0.7, 0.3, "plain"],
    panel: [0x1b2a55, 0.4, 0.2, "plain"],
    frame: [0x3a3226, 0.7, 0.3, "plain"],
    glass: [0x3a2a0a, 0.2, 0.05, "glass"],
    neon: [0xffd166, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "white"],
    ["plate", [[[0.1, 0.9], [0.24, 0.46], [0.5, 0.28], [0.5, -0.5], [0.1, -0.7]], 0.05, 0.4], "white", { p: [0, 0, 0], m: true, b: 0.025 }],
    ...canopy(0.85, 0.85, 0.13, 0.36),
    wingPlate(wing, "white"),
    ["box", [0.46, 0.012, 0.82], "panel", { p: [0.72, 0.03, -0.25], m: true }],
    ["box", [0.5, 0.02, 0.028], "gold", { p: [0.72, 0.032, -0.25], m: true }],
    ["box", [0.028, 0.02, 0.88], "gold", { p: [0.72, 0.032, -0.25], m: true }],
    ["lathe", [[[-0.72, 0.02], [-0.62, 0.06], [0.3, 0.06], [0.5, 0.03], [0.62, 0.0001]], 1, 1, 24], "gold", { p: [1.01, -0.02, -0.2], m: true }],
    ["plate", [[[0, -0.6], [0.36, -1.0], [0.36, -1.16], [0, -1.06]], 0.025, 0], "white", { p: [0.16, 0.1, 0], r: [0, 0, 0.96], m: true, b: 0.012 }],
    ["box", [0.022, 0.012, 0.44], "neon", { p: [0, 0.183, -0.62] }],
    ["engine", [0.7, 0.15, "white", 0xffd166], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      bands: [1.0],
      hatches: [-0.2, -0.34],
      vents: [-0.84, -0.96],
      antenna: -0.9,
      engines: [engine],
      decals: [
        { on: { ...wing, y: 0 }, outline: [[0.24, 0.4], [0.4, 0.26], [0.4, -0.1], [0.32, -0.1]], surface: "detail" },
      ],
      wingtip: [1.01, -0.02, 0.44],
    }),
  ],
};
