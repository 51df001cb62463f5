/** The heavy guns: Rail Lance, Laser Needle, Cryo Spray, Solar Twin, Void Splitter and Nova Storm. */
import { anglesAround, barrel, fins, SIDES, type TurretDesign, turretBase } from "./parts";

// biome-ignore format: one part per line
export const rail: TurretDesign = {
  name: "Rail Lance",
  materials: {
    body: [0xc9d4e8, 0.6, 0.3, "hull"],
    dark: [0x1e2434, 0.8, 0.28, "plain"],
    metal: [0x7f8aa0, 0.85, 0.25, "plain"],
    neon: [0x9fc4ff, 0, 0.4, "neon"],
    glass: [0x1b3d7a, 0.2, 0.05, "glass"],
  },
  muzzles: [[0, 0.1, 0.8]],
  parts: [
    ...turretBase("body"),
    ["box", [0.17, 0.11, 0.28], "body", { p: [0, 0.1, -0.02] }],
    ["box", [0.11, 0.02, 0.24], "dark", { p: [0, 0.163, -0.03] }],
    ...SIDES.flatMap((side) => [
      ["cyl", [0.024, 0.024, 0.2, 18], "glass", { p: [side * 0.1, 0.125, -0.02] }],
      ["cyl", [0.011, 0.011, 0.215, 12], "neon", { p: [side * 0.1, 0.125, -0.02] }],
    ] as const),
    ["cyl", [0.05, 0.042, 0.07, 24], "dark", { p: [0, 0.1, -0.19] }],
    ...fins(5, 0.088, 0.075, -0.12, 0.045),
    ...SIDES.map((side) => ["box", [0.024, 0.055, 0.68], "dark", { p: [side * 0.044, 0.1, 0.44], g: "barrel" }] as const),
    ...SIDES.map((side) => ["box", [0.008, 0.034, 0.67], "metal", { p: [side * 0.029, 0.1, 0.44], g: "barrel" }] as const),
    ["box", [0.01, 0.014, 0.64], "neon", { p: [0, 0.1, 0.44], g: "barrel" }],
    ...[0.2, 0.36, 0.52, 0.68].flatMap((z) => [
      ["box", [0.12, 0.016, 0.04], "metal", { p: [0, 0.134, z], g: "barrel" }],
      ["box", [0.12, 0.016, 0.04], "metal", { p: [0, 0.066, z], g: "barrel" }],
      ["box", [0.07, 0.006, 0.012], "neon", { p: [0, 0.144, z], g: "barrel" }],
    ] as const),
    ["box", [0.13, 0.075, 0.03], "dark", { p: [0, 0.1, 0.79], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const laser: TurretDesign = {
  name: "Laser Needle",
  materials: {
    body: [0xd8dde4, 0.5, 0.3, "hull"],
    dark: [0x2a1e22, 0.8, 0.28, "plain"],
    metal: [0x8c8f96, 0.85, 0.25, "plain"],
    neon: [0xff4d4d, 0, 0.4, "neon"],
    lens: [0x6a0f12, 0.2, 0.05, "glass"],
  },
  muzzles: [[0, 0.1, 0.7]],
  parts: [
    ...turretBase("body"),
    ["box", [0.13, 0.09, 0.26], "body", { p: [0, 0.1, -0.01] }],
    ["box", [0.08, 0.018, 0.22], "dark", { p: [0, 0.152, -0.02] }],
    ...fins(5, 0.07, 0.1, -0.11, 0.038, "metal"),
    ["torus", [0.04, 0.012, 24, 8, Math.PI], "dark", { p: [0.06, 0.1, -0.14] }],
    ["ellipsoid", [0.042, 0.042, 0.02], "lens", { p: [0, 0.1, 0.125] }],
    ["torus", [0.044, 0.006, 30, 6], "neon", { p: [0, 0.1, 0.125] }],
    ["lathe", [[[0, 0.032], [0.08, 0.026], [0.3, 0.016], [0.52, 0.007], [0.57, 0.0001]], 1, 1, 24], "dark", { p: [0, 0.1, 0.12], g: "barrel" }],
    ...([[0.2, 0.026], [0.3, 0.021], [0.4, 0.016]] as const).map(([z, radius]) => ["torus", [radius, 0.005, 24, 6], "neon", { p: [0, 0.1, z], g: "barrel" }] as const),
    ["box", [0.006, 0.006, 0.44], "neon", { p: [0, 0.122, 0.36], r: [0.04, 0, 0], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const frost: TurretDesign = {
  name: "Cryo Spray",
  materials: {
    body: [0xdff4ff, 0.4, 0.3, "hull"],
    dark: [0x23303a, 0.7, 0.28, "plain"],
    metal: [0x9aa8b4, 0.8, 0.25, "plain"],
    neon: [0x9ee7ff, 0, 0.4, "neon"],
    ice: [0x6fd0ff, 0.1, 0.05, "glass"],
  },
  muzzles: [[0, 0.09, 0.43]],
  parts: [
    ...turretBase("body"),
    ["box", [0.17, 0.09, 0.2], "body", { p: [0, 0.09, 0] }],
    ["box", [0.11, 0.018, 0.14], "dark", { p: [0, 0.142, 0.01] }],
    ...SIDES.flatMap((side) => [
      ["lathe", [[[-0.09, 0.0001], [-0.075, 0.03], [0.06, 0.034], [0.085, 0.018], [0.09, 0.0001]], 1, 1, 20], "ice", { p: [side * 0.085, 0.16, -0.09], r: [-1.15, side * 0.3, 0] }],
      ["torus", [0.034, 0.007, 24, 6], "metal", { p: [side * 0.085, 0.16, -0.09], r: [-1.15, side * 0.3, 0] }],
      ["cyl", [0.011, 0.011, 0.15, 10], "dark", { p: [side * 0.088, 0.115, 0.03] }],
    ] as const),
    ["cyl", [0.05, 0.06, 0.05, 6], "metal", { p: [0, 0.09, 0.1], g: "barrel" }],
    ["lathe", [[[0, 0.04], [0.1, 0.062], [0.17, 0.07], [0.25, 0.045], [0.3, 0.0001]], 1, 1, 6], "ice", { p: [0, 0.09, 0.12], g: "barrel" }],
    ...anglesAround(5).map((angle) => ["lathe", [[[-0.05, 0.0001], [0, 0.014], [0.1, 0.0001]], 1, 1, 6], "ice", { p: [0.06 * Math.cos(angle), 0.09 + 0.06 * Math.sin(angle), 0.2], r: [-0.35 * Math.sin(angle), 0.35 * Math.cos(angle), 0], g: "barrel" }] as const),
    ["torus", [0.052, 0.006, 30, 6], "neon", { p: [0, 0.09, 0.13], g: "barrel" }],
    ["torus", [0.062, 0.006, 30, 6], "neon", { p: [0, 0.09, 0.32], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const solar: TurretDesign = {
  name: "Solar Twin",
  materials: {
    body: [0xf2ede2, 0.3, 0.35, "hull"],
    gold: [0xd9a43a, 0.85, 0.26, "plain"],
    dark: [0x2f2a22, 0.7, 0.3, "plain"],
    panel: [0x1b2b55, 0.4, 0.2, "plain"],
    neon: [0xff9b42, 0, 0.4, "neon"],
  },
  muzzles: [[0.09, 0.085, 0.4], [-0.09, 0.085, 0.4]],
  parts: [
    ...turretBase("gold"),
    ["box", [0.25, 0.085, 0.19], "body", { p: [0, 0.09, 0] }],
    ["box", [0.19, 0.018, 0.14], "gold", { p: [0, 0.14, 0.01] }],
    ["torus", [0.075, 0.011, 36, 8], "gold", { p: [0, 0.19, -0.09], r: [-0.3, 0, 0] }],
    ["disc", [0.066, 32], "neon", { p: [0, 0.19, -0.09], r: [-0.3, Math.PI, 0] }],
    ...anglesAround(4).map((angle) => ["box", [0.052, 0.075, 0.008], "panel", { p: [-0.118 * Math.sin(angle), 0.19 + 0.113 * Math.cos(angle), -0.09 - 0.035 * Math.cos(angle)], r: [-0.3, 0, angle] }] as const),
    ...fins(4, 0.127, 0.09, -0.06, 0.036),
    ...SIDES.flatMap((side) => barrel(side * 0.09, 0.085, { radius: 0.028, length: 0.32, from: 0.06 })),
    ["box", [0.18, 0.022, 0.04], "gold", { p: [0, 0.085, 0.2], g: "barrel" }],
    ["box", [0.1, 0.006, 0.014], "neon", { p: [0, 0.099, 0.2], g: "barrel" }],
  ],
};

// biome-ignore format: one part per line
export const voidGun: TurretDesign = {
  name: "Void Splitter",
  materials: {
    body: [0x2a2348, 0.6, 0.3, "hull"],
    dark: [0x141024, 0.8, 0.28, "plain"],
    metal: [0x5a5478, 0.8, 0.25, "plain"],
    neon: [0x8c7dff, 0, 0.4, "neon"],
    core: [0xff8bd1, 0, 0.4, "neon"],
  },
  muzzles: [[0, 0.11, 0.47]],
  parts: [
    ...turretBase("body"),
    ["lathe", [[[-0.17, 0.0001], [-0.07, 0.12], [0.05, 0.13], [0.14, 0.0001]], 1, 0.8, 4], "body", { p: [0, 0.1, 0], r: [0, 0, Math.PI / 4] }],
    ["box", [0.014, 0.13, 0.17], "dark", { p: [0, 0.125, -0.05] }],
    ["torus", [0.1, 0.006, 4, 6], "neon", { p: [0, 0.1, 0.09], r: [0, 0, Math.PI / 4] }],
    ["ellipsoid", [0.055, 0.055, 0.055], "core", { p: [0, 0.11, 0.17] }],
    ["torus", [0.062, 0.006, 32, 6], "neon", { p: [0, 0.11, 0.14] }],
    ["torus", [0.088, 0.005, 40, 6], "metal", { p: [0, 0.11, 0.17], r: [0.9, 0.4, 0] }],
    ...anglesAround(4).map((angle) => ["ellipsoid", [0.01, 0.01, 0.01], "neon", { p: [0.088 * Math.cos(angle + 0.6), 0.11 + 0.088 * Math.sin(angle + 0.6), 0.17] }] as const),
    ...([[0.065, 0.1, 0, 0.12], [-0.065, 0.1, 0, -0.12], [0, 0.165, -0.12, 0]] as const).map(([x, y, pitch, yaw]) => ["cyl", [0.004, 0.018, 0.32, 4], "dark", { p: [x, y, 0.31], r: [pitch, yaw, 0], g: "barrel" }] as const),
    ...([[0.26, 0.075], [0.34, 0.057], [0.42, 0.039]] as const).map(([z, radius]) => ["torus", [radius, 0.005, 32, 6], "neon", { p: [0, 0.11, z], g: "barrel" }] as const),
  ],
};

// biome-ignore format: one part per line
export const nova: TurretDesign = {
  name: "Nova Storm",
  materials: {
    body: [0xf4f4f4, 0.4, 0.3, "hull"],
    gold: [0xffd34f, 0.85, 0.24, "plain"],
    dark: [0x262626, 0.8, 0.28, "plain"],
    neon: [0xffffff, 0, 0.4, "neon"],
    core: [0xffd34f, 0, 0.4, "neon"],
  },
  muzzles: [[0.115, 0.1, 0.46], [-0.115, 0.1, 0.46], [0, 0.225, 0.46]],
  parts: [
    ...turretBase("gold"),
    ["box", [0.22, 0.11, 0.23], "body", { p: [0, 0.1, -0.02] }],
    ["box", [0.15, 0.02, 0.17], "gold", { p: [0, 0.164, -0.03] }],
    ...SIDES.flatMap((side) => [
      ["box", [0.055, 0.075, 0.17], "body", { p: [side * 0.14, 0.1, -0.01] }],
      ["box", [0.06, 0.014, 0.175], "gold", { p: [side * 0.14, 0.143, -0.01] }],
    ] as const),
    ["cyl", [0.004, 0.006, 0.14, 8], "dark", { p: [0.07, 0.23, -0.11], r: [-Math.PI / 2, 0, 0] }],
    ["ellipsoid", [0.012, 0.012, 0.012], "core", { p: [0.07, 0.305, -0.11] }],
    ...fins(5, 0.172, 0.1, -0.08, 0.034),
    ["torus", [0.115, 0.026, 40, 10], "gold", { p: [0, 0.12, 0.2], g: "barrel" }],
    ["torus", [0.086, 0.008, 36, 6], "core", { p: [0, 0.12, 0.215], g: "barrel" }],
    ["ellipsoid", [0.048, 0.048, 0.048], "neon", { p: [0, 0.12, 0.2], g: "barrel" }],
    ...([[0.115, 0.1], [-0.115, 0.1], [0, 0.225]] as const).flatMap(([x, y]) => barrel(x, y, { length: 0.36, from: 0.08, tip: "core" })),
  ],
};
