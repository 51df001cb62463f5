/**
 * Fallback looks of shots, for when missile-looks.ts isn't available: a bolt for each gun, and an even simpler body.
 */
import type { WeaponId } from "../../core/tables";
import type { ShotPart } from "./shot-parts";

/**
 * Gives a part the same extent on its three axes, so even(0.045) is [0.045, 0.045, 0.045]. The `as
 * const` keeps the type a tuple of exactly three numbers; without it the result would be a
 * number[] of unknown length.
 */
const even = (size: number) => [size, size, size] as const;
/** A streak of light behind the shot. `head` is the position of its front end. */
const streak = (color: number, opacity: number, width: number, length: number, head: number): ShotPart => [
  "flame",
  color,
  opacity,
  [width / 2, width / 2, length],
  head - length / 2,
];

/** The left and right half of a chevron. */
const chevron = (color: number, accent: number): ShotPart[] =>
  [-0.0725, 0.0725].flatMap((x): ShotPart[] => [
    ["box", color, 1, [0.026, 0.023, 0.23], -0.017, [x, -9 * x]],
    ["box", accent, 1, [0.012, 0.026, 0.2], -0.015, [x, -9 * x]],
  ]);

/**
 * Sizes and positions are in the shot's own space, where +z points forward: `streak` subtracts
 * half its length from `head`, so the light reaches back towards -z. `build` spreads `halo` into
 * positional arguments, so its order matters, and swapping the width and the opacity would still
 * compile because both are plain numbers.
 */
interface BoltLook {
  /**
   * Each part lists its shape, colour, opacity and extent, then optionally its centre along z. The
   * chevron's parts add a pair that starts with the sideways position. For a flame, the first two
   * extents are half widths but the third is the full length, as `streak` shows: a width of 0.09
   * and a length of 0.8 become [0.045, 0.045, 0.8].
   */
  parts: readonly ShotPart[];
  /** Colour, width and opacity of its halo. */
  halo: readonly [number, number, number];
}

/**
 * Parts are placed by their centres, so a changed length means new positions for its neighbours.
 * The pulse's rod is 0.26 long and ends at 0.13; its cone, 0.08 long, needs 0.13 + 0.04 = 0.17 to
 * sit flush on it. The streak's centre is -0.12 - 0.4 = -0.52, so it runs from -0.92 to -0.12 and
 * overlaps the rod's back end at -0.13. In the laser, the pale box is narrower than the solid red
 * one but taller and longer, 0.022 against 0.018 and 1.22 against 1.2; otherwise it would lie
 * wholly inside.
 */
export const BOLT_LOOKS: Readonly<Record<WeaponId, BoltLook>> = {
  pulse: {
    parts: [
      ["rod", 0x49f5ff, 1, [0.03, 0.03, 0.26]],
      ["cone", 0x49f5ff, 1, [0.03, 0.03, 0.08], 0.17],
      ["rod", 0xffffff, 1, [0.014, 0.014, 0.3], 0.02],
      streak(0x49f5ff, 0.85, 0.09, 0.8, -0.12),
    ],
    halo: [0x49f5ff, 0.26, 0.7],
  },
  spark: {
    parts: [
      ["star", 0xfff27a, 1, even(0.045)],
      ["gem", 0xff9b42, 0.55, [0.07, 0.07, 0.13]],
      ["ball", 0xffb347, 0.45, even(0.022), -0.12],
      ["ball", 0xffb347, 0.3, even(0.022), -0.22],
      ["ball", 0xffb347, 0.18, even(0.022), -0.32],
      streak(0xffc247, 0.6, 0.06, 0.45, -0.04),
    ],
    halo: [0xfff27a, 0.2, 0.75],
  },
  rail: {
    parts: [
      ["rod", 0xd8e6ff, 1, [0.016, 0.016, 0.7]],
      ["cone", 0xffffff, 1, [0.016, 0.016, 0.12], 0.41],
      ["ring", 0x9fc4ff, 0.9, even(0.035), 0.14],
      ["ring", 0x9fc4ff, 0.9, even(0.035), -0.08],
      streak(0xbfd6ff, 0.9, 0.07, 0.9, -0.33),
    ],
    halo: [0x9fc4ff, 0.22, 0.7],
  },
  tri: {
    parts: [
      ...chevron(0xffa31a, 0xfff2a8),
      ["gem", 0xffffff, 1, [0.046, 0.035, 0.08], 0.087],
      ["gem", 0xffa31a, 0.6, [0.08, 0.065, 0.13], 0.08],
    ],
    halo: [0xffa31a, 0.435, 0.65],
  },
  plasma: {
    parts: [
      ["ball", 0x3dff8a, 1, even(0.07)],
      ["ring", 0x9dffc4, 0.8, even(0.1)],
      ["ball", 0x3dff8a, 0.35, even(0.12)],
      ["ball", 0x3dff8a, 0.35, even(0.06), -0.14],
      ["ball", 0x3dff8a, 0.22, even(0.05), -0.25],
      ["ball", 0x3dff8a, 0.12, even(0.04), -0.35],
    ],
    halo: [0x3dff8a, 0.42, 0.75],
  },
  laser: {
    parts: [
      ["box", 0xff4d4d, 1, [0.018, 0.018, 1.2]],
      ["box", 0xfff2a8, 1, [0.008, 0.022, 1.22]],
      ["box", 0xff4d4d, 0.35, [0.055, 0.055, 1.25]],
    ],
    halo: [0xff6a5a, 0.22, 0.85],
  },
  frost: {
    parts: [
      ["cone6", 0xbfefff, 1, [0.05, 0.05, 0.16], 0.05],
      ["flame", 0x9ee7ff, 1, [0.05, 0.05, 0.1], -0.08],
      streak(0xd8f6ff, 0.55, 0.11, 0.55, -0.1),
      ["gem", 0xbfefff, 0.3, even(0.025), -0.2],
    ],
    halo: [0x9ee7ff, 0.26, 0.6],
  },
  solar: {
    parts: [
      ["ball", 0xffb347, 1, even(0.06)],
      ["ring", 0xffd166, 0.9, even(0.085)],
      streak(0xff7a1a, 0.85, 0.13, 0.6, -0.03),
      streak(0xfff27a, 0.7, 0.05, 0.35, -0.02),
    ],
    halo: [0xff9b42, 0.38, 0.8],
  },
  void: {
    parts: [
      ["gem", 0x2a1f4d, 1, [0.065, 0.065, 0.1]],
      ["gem", 0x8c7dff, 0.7, [0.08, 0.08, 0.12]],
      streak(0x8c7dff, 0.7, 0.1, 0.5, -0.06),
      ["ball", 0xff8bd1, 0.5, even(0.016), -0.18],
    ],
    halo: [0x8c7dff, 0.3, 0.7],
  },
  nova: {
    parts: [
      ["rod", 0xffffff, 1, [0.026, 0.026, 0.44]],
      ["cone", 0xffffff, 1, [0.026, 0.026, 0.1], 0.27],
      ["ring", 0xffd34f, 0.95, even(0.06), 0.16],
      streak(0xffd34f, 0.85, 0.12, 0.9, -0.2),
    ],
    halo: [0xffe28a, 0.32, 0.8],
  },
};

/** The simplest look: a few parts in the gun's colour ("c"), its accent colour ("a") or white. */
export const BODIES: Readonly<
  Record<WeaponId, readonly (readonly [ShotPart[0], "c" | "a" | "white", number, ShotPart[3]])[]>
> = {
  pulse: [
    ["rod", "c", 1, [0.028, 0.028, 0.36]],
    ["rod", "white", 1, [0.013, 0.013, 0.3]],
  ],
  spark: [
    ["gem", "c", 1, [0.045, 0.045, 0.12]],
    ["gem", "a", 0.55, [0.07, 0.07, 0.16]],
  ],
  rail: [
    ["box", "c", 1, [0.02, 0.02, 0.95]],
    ["box", "white", 1, [0.009, 0.009, 0.9]],
    ["box", "a", 0.35, [0.05, 0.05, 0.9]],
  ],
  tri: [
    ["tri", "c", 1, [0.065, 0.065, 0.2]],
    ["tri", "a", 1, [0.03, 0.03, 0.16]],
  ],
  plasma: [
    ["ball", "c", 1, [0.07, 0.07, 0.09]],
    ["ball", "c", 0.45, [0.12, 0.12, 0.15]],
    ["ball", "a", 1, [0.035, 0.035, 0.045]],
  ],
  laser: [
    ["box", "c", 1, [0.016, 0.016, 1.35]],
    ["box", "a", 1, [0.007, 0.007, 1.3]],
    ["box", "c", 0.3, [0.045, 0.045, 1.35]],
  ],
  frost: [
    ["gem", "c", 1, [0.05, 0.05, 0.13]],
    ["gem", "white", 1, [0.025, 0.025, 0.08]],
  ],
  solar: [
    ["ball", "c", 1, [0.055, 0.055, 0.13]],
    ["ball", "a", 0.5, [0.09, 0.09, 0.18]],
  ],
  void: [
    ["gem", "c", 1, [0.065, 0.065, 0.1]],
    ["gem", "a", 1, [0.03, 0.03, 0.05]],
    ["gem", "c", 0.35, [0.1, 0.1, 0.14]],
  ],
  nova: [
    ["rod", "white", 1, [0.03, 0.03, 0.5]],
    ["rod", "a", 0.5, [0.06, 0.06, 0.5]],
  ],
};
