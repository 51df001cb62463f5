/** How each hull throws itself through a dash: one curve, weighted by hull. */

/** How a hull throws itself through a dash. */
export interface DodgeMove {
  /** Milliseconds. */
  ms: number;
  bank: number;
  dip: number;
  stretch: number;
  lunge: number;
  boost: number;
  /** The pose at `progress`, 0 to 1; a number as direction stands for a dash to that side. */
  pose(progress: number, direction?: { x: number; z: number } | number): DodgePose;
}

/** What a dash adds to a hull's pose; the lunges are world units along the ship's own axes. */
export interface DodgePose {
  roll: number;
  pitch: number;
  lungeX: number;
  lungeZ: number;
  stretch: number;
  boost: number;
}

/** A direction relative to the ship: x across, z along the nose. */
interface Direction {
  x: number;
  z: number;
}

type Weights = Pick<DodgeMove, "ms" | "bank" | "dip" | "stretch" | "lunge" | "boost">;

/** Milliseconds, then the weights: bank, dip, stretch, lunge and afterburner. */
const ROWS: Readonly<Record<string, readonly [number, number, number, number, number, number?]>> = {
  scout: [420, 0.6, 0.14, 0.2, 0.35],
  knight: [560, 0.3, 0.08, 0.12, 0.25, 1.3],
  spark: [380, 0.75, 0.16, 0.26, 0.42],
  lunar: [460, 0.5, 0.12, 0.18, 0.32],
  plasma: [440, 0.55, 0.15, 0.22, 0.36],
  miner: [540, 0.32, 0.08, 0.12, 0.26, 1.3],
  void: [420, 0.45, 0.14, 0.3, 0.4],
  sentinel: [500, 0.4, 0.1, 0.15, 0.28, 1.2],
  phantom: [380, 0.7, 0.16, 0.28, 0.45],
};

/** Up within the first 14 %, then gone along a soft curve. */
const burst = (u: number) => (u < 0.14 ? u / 0.14 : Math.max(0, 1 - (u - 0.14) / 0.86) ** 1.6);
/** The swing to the other side near the end. */
const settle = (u: number) => (u < 0.55 ? 0 : Math.sin(((u - 0.55) / 0.45) * Math.PI) * Math.max(0, 1 - u) ** 0.5);

function poseAt(u: number, direction: Direction | number | undefined, move: Weights): DodgePose {
  const { x, z } = typeof direction === "number" ? { x: direction, z: 0.5 } : (direction ?? { x: 0, z: 1 });
  const b = burst(u);
  const o = settle(u);
  return {
    roll: -(b - 0.35 * o) * move.bank * x,
    pitch: (-b + 0.4 * o) * move.dip * z,
    lungeX: (b - 0.25 * o) * move.lunge * x,
    lungeZ: (b - 0.25 * o) * move.lunge * z,
    stretch: b * move.stretch * Math.abs(z),
    boost: b * move.boost,
  };
}

const DODGE_MOVES: Readonly<Record<string, DodgeMove>> = Object.fromEntries(
  Object.entries(ROWS).map(([id, [ms, bank, dip, stretch, lunge, boost = 1]]) => {
    const weights = { ms, bank, dip, stretch, lunge, boost };
    return [id, { ...weights, pose: (u: number, direction?: Direction | number) => poseAt(u, direction, weights) }];
  }),
);

/** A hull's move; the scout's for an unknown hull. */
export function dodgeMove(heroId: string): DodgeMove {
  return DODGE_MOVES[heroId] ?? (DODGE_MOVES.scout as DodgeMove);
}
