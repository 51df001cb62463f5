/**
 * The density of the sky's clouds, from 0 to 1, as fractal noise on a sphere without seams or distorted poles. It is
 * computed once and used for the skies of all sectors.
 */

import { lerp, smoothstep } from "../../core/values/math";
import { paintingRandom } from "../../core/values/random";
import { createSphereGrid, type SphereGrid } from "./sphere-grid";

const SIZE = 32;
const MASK = SIZE - 1;

/** 3D value noise from 0 to 1. */
function noise(x: number, y: number, z: number, heights: Float32Array): number {
  const fx = Math.floor(x);
  const fy = Math.floor(y);
  const fz = Math.floor(z);
  const tx = smoothstep(x - fx);
  const ty = smoothstep(y - fy);
  const tz = smoothstep(z - fz);
  const x0 = fx & MASK;
  const x1 = (fx + 1) & MASK;
  const y0 = (fy & MASK) * SIZE;
  const y1 = ((fy + 1) & MASK) * SIZE;
  const z0 = (fz & MASK) * SIZE * SIZE;
  const z1 = ((fz + 1) & MASK) * SIZE * SIZE;
  const a = lerp(heights[x0 + y0 + z0] as number, heights[x1 + y0 + z0] as number, tx);
  const b = lerp(heights[x0 + y1 + z0] as number, heights[x1 + y1 + z0] as number, tx);
  const c = lerp(heights[x0 + y0 + z1] as number, heights[x1 + y0 + z1] as number, tx);
  const d = lerp(heights[x0 + y1 + z1] as number, heights[x1 + y1 + z1] as number, tx);
  return lerp(lerp(a, b, ty), lerp(c, d, ty), tz);
}

let dust: SphereGrid | undefined;

/** The cloud density. The first call decides its resolution for the life of the page. */
export function skyDust(fine = true): SphereGrid {
  dust ??= computeDust(fine ? createSphereGrid(1024, 512) : createSphereGrid(512, 256));
  return dust;
}

function computeDust(grid: SphereGrid): SphereGrid {
  const { width, height, values } = grid;
  const heights = Float32Array.from({ length: SIZE ** 3 }, paintingRandom(4711));
  for (let row = 0; row < height; row++) {
    const latitude = ((row + 0.5) / height) * Math.PI;
    const ringRadius = Math.sin(latitude) * 2.2;
    const y = Math.cos(latitude) * 2.2 + 5;
    for (let column = 0; column < width; column++) {
      const longitude = (column / width) * Math.PI * 2;
      const x = Math.cos(longitude) * ringRadius + 9;
      const z = Math.sin(longitude) * ringRadius + 9;
      // Domain warping: coarse noise distorts the finer octaves, so that the clouds look like they flow.
      const flow = noise(x, y + 7, z, heights) - 0.5;
      let [px, py, pz] = [x + 1.3 * flow, y - 0.9 * flow, z + 0.6 * flow];
      let sum = 0;
      let amplitude = 0.5;
      for (let octave = 0; octave < 6; octave++) {
        const n = noise(px, py, pz, heights);
        // Two soft octaves, then ridged noise for thin filaments.
        sum += amplitude * (octave < 2 ? n : 1 - Math.abs(2 * n - 1));
        amplitude *= 0.55;
        // Rotate each octave. Aligned lattices would show as straight bands.
        const turned = 0.36 * px + 0.48 * py - 0.8 * pz;
        const tilted = 0.6 * py - 0.8 * px;
        pz = 2.03 * (0.48 * px + 0.64 * py + 0.6 * pz) + 17;
        px = 2.03 * turned + 31;
        py = 2.03 * tilted + 23;
      }
      values[row * width + column] = smoothstep(Math.min(1, Math.max(0, (sum - 0.34) * 1.75)));
    }
  }
  return grid;
}
