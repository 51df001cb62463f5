/** Decodes the game's compact mesh format: integers in Base64, a quarter of the size of plain JSON numbers. */
import { BufferAttribute, BufferGeometry } from "three";
import { keepAlive } from "./shared-resources";

export interface QuantizedMesh {
  /** Number of vertices. */
  count: number;
  /** Positions as signed 16-bit integers; 32767 is 1. */
  pos: string;
  /** Normals as signed bytes; 127 is 1. */
  nor: string;
  /** Texture coordinates as unsigned 16-bit integers: 0 is `uvMin`, 65535 is `uvMin + uvRange`. */
  uv: string;
  uvMin: readonly [number, number];
  uvRange: readonly [number, number];
  /** Triangle indices as unsigned 16-bit integers. */
  idx: string;
}

/** Decodes a mesh as a shared geometry. Throws if its data is inconsistent, since the GPU would read out of bounds. */
export function readQuantizedMesh({ count, pos, nor, uv, uvMin, uvRange, idx }: QuantizedMesh): BufferGeometry {
  const positions = new Int16Array(bytes(pos));
  const normals = new Int8Array(bytes(nor));
  const textureCoordinates = new Uint16Array(bytes(uv));
  const indices = new Uint16Array(bytes(idx));
  const isComplete =
    positions.length === 3 * count && normals.length === 3 * count && textureCoordinates.length === 2 * count;
  if (!isComplete || indices.length % 3 !== 0 || indices.some((index) => index >= count)) {
    throw new Error("The mesh data is inconsistent.");
  }
  const uvs = Float32Array.from(textureCoordinates, (value, i) => {
    const axis = i % 2 === 0 ? 0 : 1;
    return uvMin[axis] + (value / 65535) * uvRange[axis];
  });
  const geometry = new BufferGeometry();
  geometry.setAttribute(
    "position",
    new BufferAttribute(
      Float32Array.from(positions, (value) => value / 32767),
      3,
    ),
  );
  geometry.setAttribute(
    "normal",
    new BufferAttribute(
      Float32Array.from(normals, (value) => value / 127),
      3,
    ),
  );
  geometry.setAttribute("uv", new BufferAttribute(uvs, 2));
  geometry.setIndex(new BufferAttribute(indices, 1));
  geometry.computeBoundingSphere();
  return keepAlive(geometry);
}

function bytes(text: string): ArrayBuffer {
  return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)).buffer;
}
