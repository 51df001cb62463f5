/** The volleys of bosses by style: the sideways offset of each shot, for the first two phases and for the last one. */
import type { BossProjectile } from "../../core/tables";

type Spreads = readonly number[];

export const PLAIN_VOLLEY: Spreads = [-0.18, 0, 0.18];

/** `spiral` is missing because its offsets change with time. See volleys.ts. */
export const VOLLEYS: Readonly<Record<Exclude<BossProjectile, "spiral">, readonly [first: Spreads, last: Spreads]>> = {
  rail: [[0], [-0.12, 0, 0.12]],
  flare: [
    [-0.24, 0, 0.24],
    [-0.38, -0.18, 0, 0.18, 0.38],
  ],
  orb: [
    [-0.18, 0.18],
    [-0.32, -0.16, 0.16, 0.32],
  ],
  split: [
    [-0.28, -0.1, 0.1, 0.28],
    [-0.42, -0.25, -0.08, 0.08, 0.25, 0.42],
  ],
  saw: [
    [-0.2, 0, 0.2],
    [-0.3, -0.15, 0, 0.15, 0.3],
  ],
  missile: [
    [-0.16, 0.16],
    [-0.28, -0.14, 0, 0.14, 0.28],
  ],
  crystal: [
    [-0.22, 0, 0.22],
    [-0.34, -0.17, 0, 0.17, 0.34],
  ],
  pulse: [
    [-0.26, 0, 0.26],
    [-0.4, -0.2, 0, 0.2, 0.4],
  ],
};
