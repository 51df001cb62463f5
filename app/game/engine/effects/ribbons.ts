/**
 * Camera-facing ribbons for the trails of shots, all in one draw call. Callers write every ribbon again for each frame.
 */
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

/** Points along a ribbon, from its head to its tail. */
export const RIBBON_POINTS = 12;
const MAX_RIBBONS = 160;
/** Floats per vertex: position 3, direction 3, side and half width 2, colour and opacity 4. */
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

/** White-hot along the middle of the head. Not purely additive, or it would look pale over the bright deck. */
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

const numbers = new Float32Array(MAX_RIBBONS * RIBBON_POINTS * 2 * STRIDE);
const buffer = new InterleavedBuffer(numbers, STRIDE).setUsage(DynamicDrawUsage);
let written = 0;

function indices(): Uint16Array {
  const list: number[] = [];
  for (let ribbon = 0; ribbon < MAX_RIBBONS; ribbon++) {
    for (let i = 0; i < RIBBON_POINTS - 1; i++) {
      const at = (ribbon * RIBBON_POINTS + i) * 2;
      list.push(at, at + 1, at + 2, at + 2, at + 1, at + 3);
    }
  }
  return new Uint16Array(list);
}

/** Creates the mesh that draws all ribbons. */
export function createRibbonMesh(): Mesh {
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

/**
 * Adds a ribbon through these points to the next frame. It narrows from `width` at its head and fades out towards its
 * tail.
 */
export function writeRibbon(
  points: readonly Vector3[],
  width: number,
  opacity: number,
  colors: readonly Color[],
): void {
  if (written === MAX_RIBBONS) return;
  for (let i = 0; i < RIBBON_POINTS; i++) {
    const point = points[i] as Vector3;
    const previous = points[Math.max(0, i - 1)] as Vector3;
    const next = points[Math.min(RIBBON_POINTS - 1, i + 1)] as Vector3;
    const tail = i / (RIBBON_POINTS - 1);
    const color = colors[i % colors.length] as Color;
    for (const side of SIDES) {
      const at = ((written * RIBBON_POINTS + i) * 2 + (side > 0 ? 1 : 0)) * STRIDE;
      numbers[at] = point.x;
      numbers[at + 1] = point.y;
      numbers[at + 2] = point.z;
      numbers[at + 3] = previous.x - next.x;
      numbers[at + 4] = previous.y - next.y;
      numbers[at + 5] = previous.z - next.z;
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

/** Sends the ribbons written since the last frame to the GPU. */
export function uploadRibbons(mesh: Mesh): void {
  // An empty batch draws a triangle of size 0, see instance-batch.ts.
  if (written === 0) numbers.fill(0, 0, 3 * STRIDE);
  mesh.geometry.setDrawRange(0, written * (RIBBON_POINTS - 1) * 6 || 3);
  buffer.clearUpdateRanges();
  buffer.addUpdateRange(0, written * RIBBON_POINTS * 2 * STRIDE || 3 * STRIDE);
  buffer.needsUpdate = true;
  written = 0;
}
