/** Nova Interceptor: a needle-shaped white hull with swept wings, a V tail and two engines close together. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet } from "./detail-set";
import { type Body, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.15, 0.2], [-1, 0.27], [-0.5, 0.3], [0.2, 0.26], [0.8, 0.16], [1.3, 0.06], [1.6, 0.0001]], 1.05, 0.6, 48] };
// biome-ignore format: one part per line
const spine: Body = { y: 0.12, lathe: [[[-1.05, 0.09], [-0.5, 0.12], [0.1, 0.1], [0.45, 0.0001]], 0.9, 1.05, 32] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.25, 0.35], [1.3, -0.42], [1.36, -0.66], [0.28, -0.72]], thickness: 0.08, taper: 0.45, b: 0.035, y: -0.03 };
// biome-ignore format: one part per line
const engine = { p: [0.27, -0.04, -1.05], length: 0.75, radius: 0.15, m: true } as const;

// biome-ignore format: one part per line
export const scout: ShipDesign = {
  name: "Nova Interceptor",
  materials: {
    white: [0xe4e9ef, 0.3, 0.36, "hull"],
    dark: [0x2a313d, 0.6, 0.32, "hull"],
    frame: [0x2a313d, 0.7, 0.3, "plain"],
    glass: [0x0b3346, 0.2, 0.05, "glass"],
    neon: [0x49e2ff, 0, 0.4, "neon"],
    intake: [0x0c0f14, 0.5, 0.6, "plain"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "white"],
    ["plate", [[[0.12, 0.95], [0.3, 0.35], [0.42, -0.4], [0.12, -0.6]], 0.05, 0.5], "white", { p: [0, -0.02, 0], m: true, b: 0.03 }],
    ["lathe", spine.lathe, "dark", { p: [0, spine.y, 0] }],
    ["box", [0.022, 0.01, 0.42], "neon", { p: [0, 0.247, -0.62] }],
    ...canopy(0.8, 0.85, 0.135, 0.42),
    wingPlate(wing, "white"),
    ["plate", [[[0.42, 0.2], [1.3, -0.42], [1.31, -0.47], [0.42, 0.14]], 0.012, 0], "neon", { p: [0, 0.01, 0], m: true }],
    ["lathe", [[[-0.42, 0.012], [-0.3, 0.04], [0.1, 0.042], [0.4, 0.012], [0.62, 0.0001]], 0.9, 1, 20], "dark", { p: [1.36, -0.02, -0.52], m: true }],
    ["lathe", [[[-0.9, 0.1], [-0.7, 0.14], [-0.1, 0.145], [0.1, 0.13], [0.1, 0.11]], 1, 0.85, 32], "dark", { p: [0.34, -0.02, 0], m: true }],
    ["disc", [0.115, 32], "intake", { p: [0.34, -0.02, 0.092], s: [1, 0.85, 1], m: true }],
    ["plate", [[[0, -0.68], [0, -1.05], [0.08, -1.13], [0.34, -1.1], [0.12, -0.72]], 0.03, 0], "white", { p: [0.24, 0.12, 0], r: [0, 0, 1.0708], m: true, b: 0.015 }],
    ["plate", [[[0.3, -1.03], [0.34, -1.1], [0.08, -1.13], [0.09, -1.09]], 0.036, 0], "neon", { p: [0.24, 0.12, 0], r: [0, 0, 1.0708], m: true, b: 0.012 }],
    ["engine", [0.75, 0.15, "dark", 0x49e2ff], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      spine,
      bands: [1.02],
      hatches: [-0.12, -0.3],
      vents: [[0.485, -0.01, -0.42], [0.485, -0.01, -0.56]],
      antenna: -0.86,
      engines: [engine],
      wingtip: [1.36, -0.02, -0.17],
      lampSize: 0.16,
      decals: [
        { on: wing, outline: [[0.62, -0.05], [0.98, -0.3], [0.98, -0.6], [0.62, -0.6]], surface: "dark" },
        { on: wing, outline: [[1.04, -0.34], [1.2, -0.45], [1.2, -0.58], [1.04, -0.59]], surface: "dark" },
      ],
    }),
  ],
};
