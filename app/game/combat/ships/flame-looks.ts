/** What engine flames are drawn with: their shape and their soft pictures, shared by every ship. */
import {
  AdditiveBlending,
  BufferGeometry,
  DataTexture,
  DoubleSide,
  Float32BufferAttribute,
  LinearFilter,
  MeshBasicMaterial,
  SpriteMaterial,
} from "three";
import { lightOf } from "../../core/scene/light-colour";
import { clamp01 } from "../../core/values/rounding";
import { keepAlive } from "../../engine/scene/shared-marks";

/** A white picture whose opacity is `alpha` at u, v; v runs from the nozzle's end to the tip. */
export function softPicture(width: number, height: number, alpha: (u: number, v: number) => number): DataTexture {
  const pixels = new Uint8Array(width * height * 4).fill(255);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      pixels[(y * width + x) * 4 + 3] = 255 * clamp01(alpha(x / (width - 1), y / (height - 1)));
    }
  }
  const texture = new DataTexture(pixels, width, height);
  texture.magFilter = LinearFilter;
  texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return keepAlive(texture);
}

/** A plume: brightest behind the nozzle, narrower and fainter toward its tip. */
function plumeAlpha(u: number, v: number): number {
  const side = Math.abs(u * 2 - 1) / (1 - 0.6 * v);
  if (side >= 1) return 0;
  const along = (1 - v) ** 1.5 * (v < 0.04 ? 0.4 + 15 * v : 1);
  return (1 - side * side) ** 2.2 * along;
}

/** A round glow: full in the middle, half at 0.3 of its radius. */
function glowAlpha(u: number, v: number): number {
  const radius = Math.hypot(u * 2 - 1, v * 2 - 1);
  return radius < 0.3 ? 1 - radius / 0.6 : clamp01((1 - radius) / 1.4);
}

/** Made on first use, then kept. */
export function once<T>(make: () => T): () => T {
  let made: T | undefined;
  return () => {
    made ??= make();
    return made;
  };
}

const plumePicture = once(() => softPicture(64, 256, plumeAlpha));
const glowPicture = once(() => softPicture(128, 128, glowAlpha));
/** The plume on the left half and the glow, a little stronger, on the right, for flames that never move. */
const stillPicture = once(() =>
  softPicture(128, 256, (u, v) => (u < 0.5 ? 0.94 * plumeAlpha(u * 2, v) : glowAlpha(u * 2 - 1, v))),
);

/** Three crossed upright quads, 2 wide, from the nozzle at y = 0 to the tip at y = 1. */
export const flameGeometry = once((): BufferGeometry => {
  const positions: number[] = [];
  const uvs: number[] = [];
  const indices: number[] = [];
  for (let k = 0; k < 3; k++) {
    const x = Math.cos((k * Math.PI) / 3);
    const z = Math.sin((k * Math.PI) / 3);
    positions.push(-x, 0, -z, x, 0, z, x, 1, z, -x, 1, -z);
    uvs.push(0, 0, 1, 0, 1, 1, 0, 1);
    indices.push(...[0, 1, 2, 0, 2, 3].map((corner) => k * 4 + corner));
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setAttribute("uv", new Float32BufferAttribute(uvs, 2));
  geometry.setIndex(indices);
  geometry.computeBoundingSphere();
  return keepAlive(geometry);
});

const glowing = { blending: AdditiveBlending, transparent: true, depthWrite: false } as const;

export function flameMaterial(color: number, opacity: number, still = false): MeshBasicMaterial {
  const map = still ? stillPicture() : plumePicture();
  return new MeshBasicMaterial({
    ...glowing,
    map,
    color: lightOf(color),
    opacity,
    side: DoubleSide,
    forceSinglePass: true,
  });
}

export function glowMaterial(color: number, opacity: number): SpriteMaterial {
  return new SpriteMaterial({ ...glowing, map: glowPicture(), color: lightOf(color), opacity });
}
