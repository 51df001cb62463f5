/** Compresses a mesh for `app/game/engine/scene/quantized-mesh.ts`. */
import type { BufferGeometry } from "three";
import type { QuantizedMesh } from "../../app/game/engine/scene/quantized-mesh.ts";

/**
 * This encodes the whole underlying buffer, so the array must own it: a view of part of a buffer
 * would bring the rest along.
 */
const base64 = (numbers: Int16Array | Int8Array | Uint16Array) => Buffer.from(numbers.buffer).toString("base64");

/** Positions must be between −1 and 1, and there can be at most 65,536 vertices. */
export function toQuantizedMesh(mesh: BufferGeometry): QuantizedMesh {
  const numbers = (name: string) => Array.from(mesh.getAttribute(name).array);
  const count = mesh.getAttribute("position").count;
  const uvs = numbers("uv");
  // UVs are stored as u, v, u, v, so even positions hold u and odd ones v.
  const axes = [0, 1].map((axis) => uvs.filter((_, i) => i % 2 === axis));
  const [u = 0, v = 0] = axes.map((values) => Math.min(...values));
  const [width = 0, height = 0] = axes.map((values) => Math.max(...values) - Math.min(...values));
  // Stretches the used range over all 16 bits: with u from 0.2 to 0.6, a value of 0.3 becomes
  // 16384. If all values are equal, the range is 0, and dividing by 1 instead gives 0 rather than
  // NaN.
  const texturePlace = (value: number, i: number) =>
    Math.round(65535 * (i % 2 === 0 ? (value - u) / (width || 1) : (value - v) / (height || 1)));
  return {
    count,
    pos: base64(Int16Array.from(numbers("position"), (value) => Math.round(value * 32767))),
    nor: base64(Int8Array.from(numbers("normal"), (value) => Math.round(value * 127))),
    uvMin: [u, v],
    uvRange: [width, height],
    uv: base64(Uint16Array.from(uvs, texturePlace)),
    idx: base64(Uint16Array.from(mesh.index?.array ?? [])),
  };
}
