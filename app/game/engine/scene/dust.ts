/**
 * The structure of the clouds in the sky, computed once for skies of every
 * colour: how dense they are at each point, from 0 to 1. It wraps round the
 * whole sphere and has no seam and no poles.
 */
import { repeatableChance } from "../../core/values/random";
import { ease, mix } from "../../core/values/rounding";
import { type RoundGrid, roundGrid } from "./round-grid";

const SIZE = 32;
const MASK = SIZE - 1;

/** Random heights on a lattice, joined smoothly; from 0 to 1. */
function noise(x: number, y: number, z: number, heights: Float32Array): number {
  const fx = Math.floor(x);
  const fy = Math.floor(y);
  const fz = Math.floor(z);
  const tx = ease(x - fx);
  const ty = ease(y - fy);
  const tz = ease(z - fz);
  const x0 = fx & MASK;
  const x1 = (fx + 1) & MASK;
  const y0 = (fy & MASK) * SIZE;
  const y1 = ((fy + 1) & MASK) * SIZE;
  const z0 = (fz & MASK) * SIZE * SIZE;
  const z1 = ((fz + 1) & MASK) * SIZE * SIZE;
  const a = mix(heights[x0 + y0 + z0] as number, heights[x1 + y0 + z0] as number, tx);
  const b = mix(heights[x0 + y1 + z0] as number, heights[x1 + y1 + z0] as number, tx);
  const c = mix(heights[x0 + y0 + z1] as number, heights[x1 + y0 + z1] as number, tx);
  const d = mix(heights[x0 + y1 + z1] as number, heights[x1 + y1 + z1] as number, tx);
  return mix(mix(a, b, ty), mix(c, d, ty), tz);
}

let dust: RoundGrid | undefined;

/** The dust of all skies, computed when the first is painted, and for good in the detail of that moment. */
export function skyDust(fine = true): RoundGrid {
  dust ??= computeDust(fine ? roundGrid(1024, 512) : roundGrid(512, 256));
  return dust;
}

function computeDust(grid: RoundGrid): RoundGrid {
  const { width, height, values } = grid;
  const heights = Float32Array.from({ length: SIZE ** 3 }, repeatableChance(4711));
  for (let row = 0; row < height; row++) {
    const latitude = ((row + 0.5) / height) * Math.PI;
    const ring = Math.sin(latitude) * 2.2;
    const y = Math.cos(latitude) * 2.2 + 5;
    for (let column = 0; column < width; column++) {
      const longitude = (column / width) * Math.PI * 2;
      const x = Math.cos(longitude) * ring + 9;
      const z = Math.sin(longitude) * ring + 9;
      // A slower cloud pulls the finer ones out of shape, as if they had flowed.
      const flow = noise(x, y + 7, z, heights) - 0.5;
      let [px, py, pz] = [x + 1.3 * flow, y - 0.9 * flow, z + 0.6 * flow];
      let sum = 0;
      let share = 0.5;
      for (let octave = 0; octave < 6; octave++) {
        const n = noise(px, py, pz, heights);
        // Soft banks first, then sharp threads.
        sum += share * (octave < 2 ? n : 1 - Math.abs(2 * n - 1));
        share *= 0.55;
        // Each is turned against the last: their lattices would add up to straight bands.
        const turned = 0.36 * px + 0.48 * py - 0.8 * pz;
        const tilted = 0.6 * py - 0.8 * px;
        pz = 2.03 * (0.48 * px + 0.64 * py + 0.6 * pz) + 17;
        px = 2.03 * turned + 31;
        py = 2.03 * tilted + 23;
      }
      values[row * width + column] = ease(Math.min(1, Math.max(0, (sum - 0.34) * 1.75)));
    }
  }
  return grid;
}
