/** Astro Miner: a bulky copper hull with two chrome drills, striped stub wings and rails on its back. */
import type { ShipDesign } from "../design";
import { canopy } from "./canopy";
import { detailSet, edgeStrip } from "./detail-set";
import { type Body, placeOnWing, type Wing, wingPlate } from "./surfaces";

// biome-ignore format: one part per line
const body: Body = { y: 0, lathe: [[[-1.15, 0.3], [-1.06, 0.42], [-0.64, 0.45], [-0.62, 0.42], [-0.54, 0.42], [-0.52, 0.46], [0.06, 0.46], [0.08, 0.43], [0.16, 0.43], [0.18, 0.45], [0.5, 0.38], [0.7, 0.27], [0.82, 0.14], [0.87, 0.0001]], 1.05, 0.56, 48] };
// biome-ignore format: one part per line
const hump: Body = { y: 0.12, lathe: [[[-1.0, 0.0001], [-0.96, 0.1], [-0.8, 0.17], [-0.1, 0.17], [0.04, 0.1], [0.06, 0.0001]], 1.6, 0.9, 36] };
// biome-ignore format: one part per line
const wing: Wing = { outline: [[0.45, 0.06], [0.8, 0.06], [1.1, -0.2], [1.1, -0.72], [0.98, -0.86], [0.74, -0.86], [0.66, -0.98], [0.45, -0.98]], thickness: 0.1, taper: 0.3, b: 0.02, y: -0.05 };
// biome-ignore format: one part per line
const engine = { p: [0.32, 0, -1.075], length: 0.7, radius: 0.2, m: true } as const;

// biome-ignore format: one part per line
export const miner: ShipDesign = {
  name: "Astro Miner",
  materials: {
    copper: [0xb8642a, 0.55, 0.38, "hull"],
    dark: [0x2b2f35, 0.6, 0.36, "hull"],
    chrome: [0xc3cad2, 0.9, 0.22, "plain"],
    frame: [0x2b2f35, 0.7, 0.3, "plain"],
    stripe: [0xffc247, 0.2, 0.45, "plain"],
    glass: [0x3d2508, 0.2, 0.05, "glass"],
    neon: [0xffa94d, 0, 0.4, "neon"],
    detail: [0x0e1217, 0.15, 0.85, "plain"],
  },
  parts: [
    ["lathe", body.lathe, "copper"],
    ["lathe", hump.lathe, "dark", { p: [0, hump.y, 0] }],
    ["lathe", [[[-0.9, 0.0001], [-0.7, 0.16], [0.2, 0.18], [0.5, 0.0001]], 1.5, 0.7, 28], "dark", { p: [0, -0.18, 0] }],
    ...canopy(1.2, 1, 0.19, 0.3, 0.85),
    ["lathe", [[[-0.6, 0.05], [-0.48, 0.13], [0.2, 0.13], [0.3, 0.1], [0.52, 0.1], [0.54, 0.15], [0.62, 0.15]], 1, 1, 28], "dark", { p: [0.62, -0.02, 0], m: true }],
    ["lathe", [[[0.6, 0.17], [0.68, 0.175], [0.7, 0.14], [0.78, 0.15], [0.8, 0.115], [0.88, 0.12], [0.9, 0.085], [0.98, 0.09], [1.0, 0.055], [1.08, 0.05], [1.2, 0.0001]], 1, 1, 28], "chrome", { p: [0.62, -0.02, 0], m: true }],
    ["torus", [0.135, 0.022, 32, 8], "frame", { p: [0.62, -0.02, 0.12], m: true }],
    ["torus", [0.135, 0.022, 32, 8], "frame", { p: [0.62, -0.02, -0.06], m: true }],
    ["torus", [0.105, 0.016, 32, 8], "neon", { p: [0.62, -0.02, 0.42], m: true }],
    wingPlate(wing, "copper"),
    ["plate", [[[0.72, -0.04], [0.84, -0.04], [1.08, -0.32], [1.08, -0.46]], 0.006, 0], "stripe", { ...placeOnWing(wing, 0.001), m: true, b: 0.002 }],
    ["plate", [[[0.72, -0.26], [0.72, -0.4], [1.08, -0.82], [1.08, -0.68]], 0.006, 0], "stripe", { ...placeOnWing(wing, 0.001), m: true, b: 0.002 }],
    ["plate", [edgeStrip([[0.8, 0.05], [1.09, -0.2], [0.5, -0.4]], 0.03), 0.006], "neon", { ...placeOnWing(wing, 0.002), m: true, b: 0.002 }],
    ["box", [0.035, 0.035, 0.86], "frame", { p: [0.2, 0.262, -0.4], m: true }],
    ["box", [0.3, 0.03, 0.05], "frame", { p: [0.3, 0.222, -0.78], r: [0, 0, -0.5], m: true }],
    ["box", [0.44, 0.03, 0.05], "frame", { p: [0, 0.272, -0.06] }],
    ["ellipsoid", [0.06, 0.035, 0.05], "neon", { p: [0.27, 0.04, 0.68], r: [0, 0.7, 0], m: true }],
    ["engine", [0.7, 0.2, "dark", 0xffa94d], null, engine],
    ...detailSet({
      trim: "frame",
      body,
      spine: hump,
      bands: [0.66, -0.98],
      hatches: [-0.68, -0.84, 0.0],
      vents: [[0.755, -0.02, -0.2], [0.755, -0.02, -0.34]],
      antenna: -0.86,
      engines: [engine],
      decals: [
        { on: wing, outline: [[0.5, 0.0], [0.64, 0.0], [0.64, -0.44], [0.5, -0.44]], surface: "dark" },
      ],
      wingtip: [1.12, -0.04, -0.2],
    }),
  ],
};
