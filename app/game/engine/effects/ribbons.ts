/** Ribbons of light that face the camera, all in one draw: the trails of shots. Whoever draws them writes them afresh for each picture. */
import {
  BufferAttribute,
  BufferGeometry,
  type Color,
  DoubleSide,
  DynamicDrawUsage,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  ShaderMaterial,
  type Vector3,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";

/** Places along one ribbon, from its head to its tail. */
export const RIBBON_POINTS = 12;
const MOST = 160;
/** Place 3, direction 3, side and half width 2, colour and opacity 4. */
const STRIDE = 12;

const VERTEX = /* glsl */ `
  attribute vec3 along;
  attribute vec2 edge;
  attribute vec4 tint;
  varying vec4 vTint;
  varying float vAcross;

  void main() {
    vTint = tint;
    vAcross = edge.x;
    vec4 place = viewMatrix * vec4(position, 1.0);
    vec3 aside = cross((viewMatrix * vec4(along, 0.0)).xyz, -place.xyz);
    place.xyz += aside / max(1e-5, length(aside)) * edge.x * edge.y;
    gl_Position = projectionMatrix * place;
  }
`;

/** White-hot along the middle of the head; it covers what is behind it in part, or it would pale over the bright deck. */
const FRAGMENT = /* glsl */ `
  varying vec4 vTint;
  varying float vAcross;

  void main() {
    float body = 1.0 - vAcross * vAcross;
    float heat = pow(body, 6.0) * vTint.a * vTint.a;
    gl_FragColor = vec4(mix(vTint.rgb * 1.2, vec3(1.0), 0.6 * heat), 1.0);
    #include <colorspace_fragment>
    float cover = vTint.a * body;
    gl_FragColor = vec4(gl_FragColor.rgb * cover, cover * 0.75);
  }
`;

const numbers = new Float32Array(MOST * RIBBON_POINTS * 2 * STRIDE);
const buffer = new InterleavedBuffer(numbers, STRIDE).setUsage(DynamicDrawUsage);
const uploadRange = { start: 0, count: 0 };
let written = 0;

function indices(): Uint16Array {
  const list: number[] = [];
  for (let ribbon = 0; ribbon < MOST; ribbon++) {
    for (let i = 0; i < RIBBON_POINTS - 1; i++) {
      const at = (ribbon * RIBBON_POINTS + i) * 2;
      list.push(at, at + 1, at + 2, at + 2, at + 1, at + 3);
    }
  }
  return new Uint16Array(list);
}

/** The mesh that draws them all. */
export function makeRibbons(): Mesh {
  const geometry = new BufferGeometry();
  geometry.setIndex(new BufferAttribute(indices(), 1));
  for (const [name, size, offset] of [
    ["position", 3, 0],
    ["along", 3, 3],
    ["edge", 2, 6],
    ["tint", 4, 8],
  ] as const) {
    geometry.setAttribute(name, new InterleavedBufferAttribute(buffer, size, offset));
  }
  geometry.userData.keepAlive = true;
  const material = new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  });
  material.userData.keepAlive = true;
  const mesh = new Mesh(geometry, material);
  mesh.name = "virizaRibbons";
  mesh.frustumCulled = false;
  mesh.renderOrder = DRAW_ORDER.glow;
  mesh.matrixAutoUpdate = false;
  return mesh;
}

/** Writes one ribbon through these places. It thins out from `width` at its head and fades to nothing at its tail. */
export function writeRibbon(
  places: readonly Vector3[],
  width: number,
  opacity: number,
  colors: readonly Color[],
): void {
  if (written === MOST) return;
  for (let i = 0; i < RIBBON_POINTS; i++) {
    const place = places[i] as Vector3;
    const before = places[Math.max(0, i - 1)] as Vector3;
    const behind = places[Math.min(RIBBON_POINTS - 1, i + 1)] as Vector3;
    const tail = i / (RIBBON_POINTS - 1);
    const color = colors[i % colors.length] as Color;
    for (const side of SIDES) {
      const at = ((written * RIBBON_POINTS + i) * 2 + (side > 0 ? 1 : 0)) * STRIDE;
      numbers[at] = place.x;
      numbers[at + 1] = place.y;
      numbers[at + 2] = place.z;
      numbers[at + 3] = before.x - behind.x;
      numbers[at + 4] = before.y - behind.y;
      numbers[at + 5] = before.z - behind.z;
      numbers[at + 6] = side;
      numbers[at + 7] = width * (1 - 0.7 * tail);
      numbers[at + 8] = color.r;
      numbers[at + 9] = color.g;
      numbers[at + 10] = color.b;
      numbers[at + 11] = opacity * (1 - tail) ** 1.3;
    }
  }
  written++;
}

const SIDES = [-1, 1] as const;

/** Hands what was written since the last time to the next picture. */
export function showRibbons(mesh: Mesh): void {
  mesh.geometry.setDrawRange(0, written * (RIBBON_POINTS - 1) * 6);
  uploadRange.count = written * RIBBON_POINTS * 2 * STRIDE;
  if (buffer.updateRanges.length === 0) buffer.updateRanges.push(uploadRange);
  buffer.needsUpdate = true;
  written = 0;
}
