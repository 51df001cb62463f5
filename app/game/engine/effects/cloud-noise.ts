/**
 * GLSL noise functions from 0 to 1 for smoke, fire and soot. `cloud(at)` is value noise. `swirl(at)` is gradient noise,
 * which shows no grid artifacts on large close-up effects. Both are looked up in a texture: without a graphics card,
 * computing them for every pixel of a fire costs many times as much. Materials need the `cloudUniforms`.
 */
import { DataTexture, DataUtils, HalfFloatType, LinearFilter, RepeatWrapping, RGFormat } from "three";
import { lerp } from "../../core/values/math";
import { paintingRandom } from "../../core/values/random";
import { keepAlive } from "../scene/shared-resources";

/** Width of the texture, and how many cells of the gradient noise it holds. The value noise has one per texel. */
const SIZE = 256;
const SWIRL_CELLS = 16;

function createNoise(): DataTexture {
  const random = paintingRandom(77);
  const slopes = Array.from({ length: SWIRL_CELLS ** 2 }, () => {
    const angle = random() * Math.PI * 2;
    return { x: Math.cos(angle), y: Math.sin(angle) };
  });
  /** What the gradient at a cell's corner adds at this offset from the corner. */
  const slope = (column: number, row: number, x: number, y: number) => {
    const corner = slopes[(row % SWIRL_CELLS) * SWIRL_CELLS + (column % SWIRL_CELLS)] as { x: number; y: number };
    return corner.x * x + corner.y * y;
  };
  const ease = (t: number) => t * t * t * (t * (t * 6 - 15) + 10);
  const numbers = new Uint16Array(SIZE * SIZE * 2);
  for (let i = 0; i < SIZE * SIZE; i++) {
    const [u, v] = [((i % SIZE) * SWIRL_CELLS) / SIZE, (Math.floor(i / SIZE) * SWIRL_CELLS) / SIZE];
    const [column, row] = [Math.floor(u), Math.floor(v)];
    const [x, y] = [u - column, v - row];
    const near = lerp(slope(column, row, x, y), slope(column + 1, row, x - 1, y), ease(x));
    const far = lerp(slope(column, row + 1, x, y - 1), slope(column + 1, row + 1, x - 1, y - 1), ease(x));
    numbers[2 * i] = DataUtils.toHalfFloat(random());
    numbers[2 * i + 1] = DataUtils.toHalfFloat(0.5 + 0.72 * lerp(near, far, ease(y)));
  }
  const texture = keepAlive(new DataTexture(numbers, SIZE, SIZE, RGFormat, HalfFloatType));
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.minFilter = texture.magFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

export const cloudUniforms = { noise: { value: createNoise() } };

export const CLOUD_NOISE = /* glsl */ `
  uniform sampler2D noise;

  float grain(vec2 at) {
    return fract(sin(dot(at, vec2(127.1, 311.7))) * 43758.5453);
  }

  float cloud(vec2 at) {
    vec2 cell = floor(at);
    vec2 f = at - cell;
    return texture2D(noise, (cell + f * f * (3.0 - 2.0 * f) + 0.5) / ${SIZE}.0).r;
  }

  float swirl(vec2 at) {
    return texture2D(noise, at / ${SWIRL_CELLS}.0 + ${0.5 / SIZE}).g;
  }
`;
