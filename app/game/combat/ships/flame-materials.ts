/** The geometry, textures and materials of engine flames, shared by all ships. */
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
import { linearColor } from "../../core/scene/linear-colour";
import { clamp01 } from "../../core/values/math";
import { getGlowTexture } from "../../engine/effects/shared-materials";
import { keepAlive } from "../../engine/scene/shared-resources";
import { lazy } from "./lazy";

/** Creates a white texture with this alpha at each u, v from 0 to 1. */
export function alphaTexture(width: number, height: number, alpha: (u: number, v: number) => number): DataTexture {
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

/** A flame: brightest at the nozzle (v = 0), narrower and fainter towards the tip. */
function plumeAlpha(u: number, v: number): number {
  const side = Math.abs(u * 2 - 1) / (1 - 0.6 * v);
  if (side >= 1) return 0;
  const along = (1 - v) ** 1.5 * (v < 0.04 ? 0.4 + 15 * v : 1);
  return (1 - side * side) ** 2.2 * along;
}

/** A round glow: full in the centre, half at 0.3 of its radius. */
function glowAlpha(u: number, v: number): number {
  const radius = Math.hypot(u * 2 - 1, v * 2 - 1);
  return radius < 0.3 ? 1 - radius / 0.6 : clamp01((1 - radius) / 1.4);
}

const plumeTexture = lazy(() => alphaTexture(64, 256, plumeAlpha));
/** For flames that don't animate: the plume in the left half, and the glow in the right. */
const staticFlameTexture = lazy(() =>
  alphaTexture(128, 256, (u, v) => (u < 0.5 ? 0.94 * plumeAlpha(u * 2, v) : glowAlpha(u * 2 - 1, v))),
);

/** Three crossed vertical quads, 2 wide, from the nozzle at y = 0 to the tip at y = 1. */
export const flameGeometry = lazy((): BufferGeometry => {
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

export function flameMaterial(color: number, opacity: number, isStatic = false): MeshBasicMaterial {
  const map = isStatic ? staticFlameTexture() : plumeTexture();
  return new MeshBasicMaterial({
    ...glowing,
    map,
    color: linearColor(color),
    opacity,
    side: DoubleSide,
    forceSinglePass: true,
  });
}

export function glowMaterial(color: number, opacity: number): SpriteMaterial {
  return new SpriteMaterial({ ...glowing, map: getGlowTexture(), color: linearColor(color), opacity });
}
