/** How each hull moves in a dash. All hulls share the same curve, with different weights. */
import { type HeroId, toHeroId } from "../../core/tables";

export interface DodgeMove {
  /** Milliseconds. */
  ms: number;
  bank: number;
  dip: number;
  stretch: number;
  lunge: number;
  boost: number;
  /** The pose at `progress`, 0 to 1. A number as the direction means a sideways dash: 1 or -1. */
  pose(progress: number, direction?: Direction | number): DodgePose;
}

/** What a dash adds to the hull's pose. The lunges are in world units along the ship's own axes. */
export interface DodgePose {
  roll: number;
  pitch: number;
  lungeX: number;
  lungeZ: number;
  stretch: number;
  boost: number;
}

/** A direction relative to the ship: x is sideways, z forward. */
interface Direction {
  x: number;
  z: number;
}

type Weights = Pick<DodgeMove, "ms" | "bank" | "dip" | "stretch" | "lunge" | "boost">;

/** Milliseconds, then the weights: bank, dip, stretch, lunge and afterburner. */
const ROWS: Readonly<Record<HeroId, readonly [number, number, number, number, number, number?]>> = {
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

/** Rises within the first 14 %, then eases out. */
const burst = (u: number) => (u < 0.14 ? u / 0.14 : Math.max(0, 1 - (u - 0.14) / 0.86) ** 1.6);
/** The swing back past the resting pose near the end. */
const overshoot = (u: number) => (u < 0.55 ? 0 : Math.sin(((u - 0.55) / 0.45) * Math.PI) * Math.max(0, 1 - u) ** 0.5);

function poseAt(u: number, direction: Direction | number | undefined, move: Weights): DodgePose {
  const { x, z } = typeof direction === "number" ? { x: direction, z: 0.5 } : (direction ?? { x: 0, z: 1 });
  const out = burst(u);
  const back = overshoot(u);
  return {
    roll: -(out - 0.35 * back) * move.bank * x,
    pitch: (-out + 0.4 * back) * move.dip * z,
    lungeX: (out - 0.25 * back) * move.lunge * x,
    lungeZ: (out - 0.25 * back) * move.lunge * z,
    stretch: out * move.stretch * Math.abs(z),
    boost: out * move.boost,
  };
}

const DODGE_MOVES = Object.fromEntries(
  Object.entries(ROWS).map(([id, [ms, bank, dip, stretch, lunge, boost = 1]]) => {
    const weights = { ms, bank, dip, stretch, lunge, boost };
    return [id, { ...weights, pose: (u: number, direction?: Direction | number) => poseAt(u, direction, weights) }];
  }),
) as Readonly<Record<HeroId, DodgeMove>>;

/** A hull's dodge move. Unknown hulls move like the scout. */
export function dodgeMove(heroId: string): DodgeMove {
  return DODGE_MOVES[toHeroId(heroId)];
}
