/** Hulls that only raiders use. Each has a distinct silhouette from above: a ram, a hammer, a shield and a coil. */
import type { RaiderHull } from "../../../core/tables";
import type { ShipDesign, Surface } from "../design";

/**
 * One object shared by the four designs below, so a change to an entry recolours every raider hull
 * that uses it. Parts pick an entry by its key, and because the keys are typed as plain strings,
 * the compiler won't notice a part naming a surface that isn't here. Engine rows differ: they pass
 * null as their surface and name "detail" among the engine's own arguments.
 */
const materials: Readonly<Record<string, Surface>> = {
  hull: [0x3a414c, 0.6, 0.35, "hull"],
  armor: [0x59616d, 0.5, 0.35, "hull"],
  trim: [0xc9d1db, 0.4, 0.35, "hull"],
  glass: [0x0d3a4d, 0.2, 0.05, "glass"],
  neon: [0xff4d2e, 0, 0.4, "neon"],
  detail: [0x0e1217, 0.15, 0.85, "plain"],
};
/**
 * The last argument of every engine row in this file, so the raiders share one flame colour. It is
 * separate from the `neon` surface, so changing one leaves the other as it was; a new palette
 * usually means editing both.
 */
const FLAME = 0xff7a1a;

// biome-ignore format: one part per line
const kamikaze: ShipDesign = {
  name: "Ember Ram",
  materials,
  parts: [
    ["lathe", [[[-1.0, 0.2], [-0.6, 0.32], [0.1, 0.34], [0.7, 0.24], [1.2, 0.12], [1.7, 0.0001]], 1, 0.8, 28], "hull"],
    ["lathe", [[[0.95, 0.2], [1.1, 0.17], [1.75, 0.0001]], 1, 0.8, 4], "trim"],
    ["torus", [0.34, 0.035, 32, 8], "neon", { p: [0, 0, 0.1], s: [1, 0.8, 1] }],
    ["torus", [0.3, 0.03, 32, 8], "neon", { p: [0, 0, 0.45], s: [1, 0.8, 1] }],
    ["plate", [[[0.22, 0.1], [0.9, -0.62], [1.02, -1.25], [0.78, -1.02], [0.22, -0.75]], 0.08, 0.3], "armor", { m: true, b: 0.02 }],
    ["plate", [[[0.5, -0.24], [0.9, -0.66], [0.98, -1.05], [0.88, -0.7]], 0.1], "neon", { m: true, b: 0.004 }],
    ["plate", [[[0.2, -0.1], [0.62, -0.8], [0.62, -1.1], [0.2, -0.85]], 0.06], "armor", { r: [0, 0, Math.PI / 2], b: 0.015 }],
    ["ellipsoid", [0.1, 0.07, 0.26], "glass", { p: [0, 0.24, 0.3], r: [0.2, 0, 0] }],
    ["engine", [0.6, 0.3, "detail", FLAME], null, { p: [0, 0, -1.15] }],
    ["engine", [0.6, 0.13, "detail", FLAME], null, { p: [0.52, 0, -0.85], m: true }],
  ],
};

// biome-ignore format: one part per line
const carrierHunter: ShipDesign = {
  name: "Deck Breaker",
  materials,
  parts: [
    ["lathe", [[[-1.2, 0.2], [-0.8, 0.34], [0.3, 0.3], [0.9, 0.2], [1.0, 0.0001]], 1.1, 0.8, 24], "hull"],
    ["plate", [[[0, 1.15], [0.85, 1.25], [1.45, 0.95], [1.5, 0.6], [0.95, 0.75], [0, 0.7]], 0.26, 0.15], "armor", { m: true, b: 0.04 }],
    ["cyl", [0.02, 0.17, 0.7, 8], "trim", { p: [1.25, 0, 1.3], m: true }],
    ["torus", [0.17, 0.03, 20, 6], "neon", { p: [1.25, 0, 0.98], m: true }],
    ["cyl", [0.02, 0.13, 0.5, 8], "trim", { p: [0.55, 0, 1.42], m: true }],
    ["box", [1.7, 0.05, 0.07], "neon", { p: [0, 0.17, 0.92] }],
    ["plate", [[[0.3, 0.1], [0.85, -0.35], [0.9, -0.95], [0.3, -0.75]], 0.16, 0.2], "armor", { m: true, b: 0.03 }],
    ["box", [0.06, 0.06, 0.7], "neon", { p: [0.62, 0.12, -0.45], m: true }],
    ["box", [0.3, 0.12, 0.5], "detail", { p: [0, 0.26, -0.35] }],
    ["ellipsoid", [0.13, 0.08, 0.22], "glass", { p: [0, 0.22, 0.35] }],
    ["engine", [0.6, 0.2, "detail", FLAME], null, { p: [0.3, 0, -1.2], m: true }],
  ],
};

// biome-ignore format: one part per line
const shieldRaider: ShipDesign = {
  name: "Aegis Warden",
  materials,
  parts: [
    ["ellipsoid", [0.42, 0.26, 0.75], "hull", { p: [0, 0, -0.3] }],
    ["plate", [[[0, 1.2], [0.62, 1.08], [1.15, 0.72], [1.42, 0.2], [1.22, 0.16], [0.95, 0.52], [0.5, 0.82], [0, 0.92]], 0.34, 0.1], "armor", { m: true, b: 0.03 }],
    ["plate", [[[0, 1.24], [0.64, 1.12], [1.19, 0.74], [1.46, 0.2], [1.42, 0.2], [1.15, 0.7], [0.62, 1.06], [0, 1.18]], 0.4], "neon", { m: true, b: 0.006 }],
    ["box", [0.12, 0.1, 0.7], "trim", { p: [0.55, 0, 0.4], r: [0, 0.5, 0], m: true }],
    ["box", [0.16, 0.12, 0.6], "trim", { p: [0, 0, 0.6] }],
    ["torus", [0.34, 0.035, 32, 8], "neon", { p: [0, 0.16, -0.3], r: [Math.PI / 2, 0, 0] }],
    ["ellipsoid", [0.2, 0.14, 0.2], "glass", { p: [0, 0.18, -0.3] }],
    ["plate", [[[0.3, -0.3], [0.72, -0.7], [0.66, -1.1], [0.25, -0.85]], 0.08], "armor", { m: true, b: 0.02 }],
    ["engine", [0.5, 0.18, "detail", FLAME], null, { p: [0.24, 0, -1.05], m: true }],
  ],
};

// biome-ignore format: one part per line
const empRaider: ShipDesign = {
  name: "Storm Coil",
  materials,
  parts: [
    ["torus", [0.85, 0.12, 48, 10], "armor", { r: [Math.PI / 2, 0, 0] }],
    ["torus", [0.85, 0.05, 48, 8], "neon", { p: [0, 0.12, 0], r: [Math.PI / 2, 0, 0] }],
    ["ellipsoid", [0.32, 0.26, 0.32], "neon"],
    ["torus", [0.4, 0.05, 32, 8], "trim", { r: [Math.PI / 2, 0, 0] }],
    ["box", [0.5, 0.08, 0.1], "hull", { p: [0.6, 0, 0], m: true }],
    ["box", [0.12, 0.1, 0.6], "hull", { p: [0, 0, -0.6] }],
    ["cyl", [0.015, 0.08, 1.0, 8], "trim", { p: [0, 0, 1.15] }],
    ["cyl", [0.015, 0.07, 0.8, 8], "trim", { p: [0.5, 0, 1.0], r: [0, 0.25, 0], m: true }],
    ["ellipsoid", [0.07, 0.07, 0.07], "neon", { p: [0, 0, 1.62] }],
    ["engine", [0.5, 0.16, "detail", FLAME], null, { p: [0.36, 0, -0.95], m: true }],
  ],
};

/**
 * The shorthand makes each constant's name its key, so renaming a constant breaks the match with
 * `RaiderHull`. Unlike the players' ships, these designs place details with plain numbers instead
 * of the surface helpers, so reshaping a hull means moving them by hand. On Ember Ram the lathe
 * radius at z = 0.3 is about 0.307, which the 0.8 vertical scale turns into a top of 0.245, and
 * the glass is centred at 0.24. Overlaid plates need the same care: Aegis Warden's neon rim
 * reaches 0.4 / 2 + 0.006 = 0.206, just above the armour's 0.34 / 2 + 0.03 = 0.2, and a thicker
 * shield would bury it.
 */
export const RAIDERS: Readonly<Record<RaiderHull, ShipDesign>> = { kamikaze, carrierHunter, shieldRaider, empRaider };
