/** The light guns: Pulse Blaster, Spark Gatling, Tri-Burst and Plasma Repeater. */
import { anglesAround, barrel, FLAT, fins, SIDES, type TurretDesign, turretBase, UPRIGHT } from "./parts";

// biome-ignore format: one part per line
export const pulse: TurretDesign = {
  name: "Pulse Blaster",
  materials: {
    body: [0xdfe7ee, 0.4, 0.35, "hull"],
    armor: [0xb8c3cf, 0.55, 0.32, "hull"],
    dark: [0x262c36, 0.75, 0.28, "plain"],
    neon: [0x49f5ff, 0, 0.4, "neon"],
    glass: [0x0c3a44, 0.2, 0.05, "glass"],
  },
  muzzles: [[0.055, 0.095, 0.47], [-0.055, 0.095, 0.47]],
  parts: [
    ...turretBase("body"),
    ["box", [0.2, 0.1, 0.2], "body", { p: [0, 0.1, 0] }],
    ["box", [0.165, 0.02, 0.165], "armor", { p: [0, 0.157, -0.005] }],
    ["box", [0.07, 0.012, 0.07], "dark", { p: [0, 0.174, -0.045] }],
    ["ellipsoid", [0.026, 0.02, 0.03], "glass", { p: [0, 0.172, 0.055] }],
    ["box", [0.014, 0.008, 0.19], "neon", { p: [0, 0.172, -0.02] }],
    ...fins(4, 0.102, 0.1, -0.07, 0.032),
    ...barrel(0.055, 0.095),
    ...barrel(-0.055, 0.095),
    ["box", [0.16, 0.04, 0.05], "armor", { p: [0, 0.095, 0.1] }],
  ],
};

// biome-ignore format: one part per line
export const spark: TurretDesign = {
  name: "Spark Gatling",
  materials: {
    body: [0xe9c84a, 0.55, 0.32, "hull"],
    dark: [0x23272e, 0.8, 0.26, "plain"],
    metal: [0x8a929e, 0.85, 0.25, "plain"],
    neon: [0xfff27a, 0, 0.4, "neon"],
  },
  muzzles: [[0, 0.1, 0.56]],
  parts: [
    ...turretBase("body"),
    ["ellipsoid", [0.095, 0.075, 0.14], "body", { p: [0, 0.1, 0] }],
    ["cyl", [0.062, 0.055, 0.08, 24], "dark", { p: [0, 0.1, -0.15] }],
    ["torus", [0.061, 0.006, 30, 6], "neon", { p: [0, 0.1, -0.125] }],
    ["box", [0.07, 0.075, 0.13], "dark", { p: [0.125, 0.09, -0.01] }],
    ["box", [0.076, 0.014, 0.136], "body", { p: [0.125, 0.132, -0.01] }],
    ["box", [0.09, 0.022, 0.03], "metal", { p: [0.075, 0.12, 0.07], r: [0, -0.3, 0] }],
    ["cyl", [0.058, 0.062, 0.03, 28], "dark", { p: [0, 0.1, 0.13], g: "barrel" }],
    ...anglesAround(6).map((angle) => ["cyl", [0.012, 0.013, 0.44, 12], "metal", { p: [0.038 * Math.cos(angle), 0.1 + 0.038 * Math.sin(angle), 0.34], g: "barrel" }] as const),
    ["cyl", [0.014, 0.014, 0.42, 10], "dark", { p: [0, 0.1, 0.33], g: "barrel" }],
    ["cyl", [0.056, 0.056, 0.022, 28], "dark", { p: [0, 0.1, 0.29], g: "barrel" }],
    ["cyl", [0.056, 0.056, 0.026, 28], "body", { p: [0, 0.1, 0.53], g: "barrel" }],
    ["torus", [0.05, 0.006, 30, 6], "neon", { p: [0, 0.1, 0.55], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const tri: TurretDesign = {
  name: "Tri-Burst",
  materials: {
    body: [0x2c2f36, 0.6, 0.3, "hull"],
    armor: [0x3b3f48, 0.6, 0.3, "hull"],
    dark: [0x15171b, 0.8, 0.28, "plain"],
    metal: [0x6e737c, 0.85, 0.25, "plain"],
    neon: [0xffa31a, 0, 0.4, "neon"],
  },
  muzzles: [[0, 0.125, 0.42], [0.07, 0.08, 0.39], [-0.07, 0.08, 0.39]],
  parts: [
    ...turretBase("body"),
    ["ellipsoid", [0.12, 0.08, 0.13], "body", { p: [0, 0.1, 0] }],
    ["box", [0.12, 0.02, 0.15], "armor", { p: [0, 0.172, -0.01], r: [-0.15, 0, 0] }],
    ["box", [0.09, 0.008, 0.014], "neon", { p: [0, 0.188, 0.02], r: [-0.15, 0, 0] }],
    ["ellipsoid", [0.022, 0.022, 0.022], "neon", { p: [0, 0.135, -0.118] }],
    ...SIDES.flatMap((side) => [
      ["box", [0.022, 0.085, 0.13], "armor", { p: [side * 0.13, 0.09, 0.01] }],
      ["cyl", [0.034, 0.034, 0.02, 20], "dark", { p: [side * 0.145, 0.09, 0.01], r: [0, Math.PI / 2, 0] }],
      ["cyl", [0.016, 0.016, 0.008, 16], "neon", { p: [side * 0.158, 0.09, 0.01], r: [0, Math.PI / 2, 0] }],
    ] as const),
    ...barrel(0, 0.125, { length: 0.32, from: 0.08, sleeve: "armor", tube: "metal" }),
    ...SIDES.flatMap((side) => barrel(side * 0.07, 0.08, { length: 0.3, from: 0.07, sleeve: "armor", tube: "metal" })),
    ...SIDES.map((side) => ["box", [0.012, 0.075, 0.03], "dark", { p: [side * 0.036, 0.104, 0.2], r: [0, 0, side * 0.55], g: "barrel" }] as const),
    ["box", [0.14, 0.008, 0.014], "neon", { p: [0, 0.055, 0.2], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const plasma: TurretDesign = {
  name: "Plasma Repeater",
  materials: {
    body: [0x2b3138, 0.6, 0.3, "hull"],
    white: [0xe6ecee, 0.3, 0.35, "hull"],
    neon: [0x3dff8a, 0, 0.4, "neon"],
    dark: [0x1a1e24, 0.8, 0.28, "plain"],
    glass: [0x0d4a2a, 0.2, 0.05, "glass"],
  },
  muzzles: [[0, 0.09, 0.42]],
  parts: [
    ...turretBase("white"),
    ["ellipsoid", [0.115, 0.075, 0.14], "body", { p: [0, 0.09, -0.01] }],
    ["cyl", [0.04, 0.04, 0.09, 24], "glass", { p: [0, 0.185, -0.03], r: UPRIGHT }],
    ["cyl", [0.02, 0.02, 0.105, 16], "neon", { p: [0, 0.188, -0.03], r: UPRIGHT }],
    ...[0.145, 0.23].map((y) => ["torus", [0.04, 0.009, 28, 8], "dark", { p: [0, y, -0.03], r: FLAT }] as const),
    ...SIDES.map((side) => ["cyl", [0.022, 0.026, 0.08, 16], "dark", { p: [side * 0.05, 0.09, -0.15] }] as const),
    ["lathe", [[[0, 0.065], [0.08, 0.052], [0.18, 0.04], [0.27, 0.046], [0.31, 0.05], [0.325, 0.042], [0.33, 0.0001]], 1, 1, 32], "white", { p: [0, 0.09, 0.08], g: "barrel" }],
    ...anglesAround(4).map((angle) => ["box", [0.01, 0.034, 0.13], "dark", { p: [-0.056 * Math.sin(angle), 0.09 + 0.056 * Math.cos(angle), 0.19], r: [0, 0, angle], g: "barrel" }] as const),
    ...([[0.22, 0.05], [0.27, 0.047], [0.32, 0.049], [0.4, 0.05]] as const).map(([z, radius]) => ["torus", [radius, 0.006, 30, 6], "neon", { p: [0, 0.09, z], g: "barrel" }] as const),
  ],
};
