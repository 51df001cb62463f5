/** Reads meshes of the game's compact model files: whole numbers in Base64, a quarter of what plain numbers take. */
import { BufferAttribute, BufferGeometry } from "three";
import { keepAlive } from "./shared-marks";

export interface QuantizedMesh {
  /** Vertices. */
  count: number;
  /** Places as signed 16-bit numbers; 32767 is 1. */
  pos: string;
  /** Normals as signed bytes; 127 is 1. */
  nor: string;
  /** Texture places as 16-bit numbers that span the box at `uvMin` with the size `uvRange`. */
  uv: string;
  uvMin: readonly [number, number];
  uvRange: readonly [number, number];
  /** Three 16-bit numbers of vertices for each triangle. */
  idx: string;
}

/** A mesh to share. One that is not whole is an error, so that nothing is drawn from beyond its data. */
export function readQuantizedMesh({ count, pos, nor, uv, uvMin, uvRange, idx }: QuantizedMesh): BufferGeometry {
  const places = new Int16Array(bytes(pos));
  const normals = new Int8Array(bytes(nor));
  const texturePlaces = new Uint16Array(bytes(uv));
  const corners = new Uint16Array(bytes(idx));
  const isWhole = places.length === 3 * count && normals.length === 3 * count && texturePlaces.length === 2 * count;
  if (!isWhole || corners.length % 3 !== 0 || corners.some((corner) => corner >= count)) {
    throw new Error("The mesh is not whole.");
  }
  const uvs = Float32Array.from(texturePlaces, (value, i) => {
    const axis = i % 2 === 0 ? 0 : 1;
    return uvMin[axis] + (value / 65535) * uvRange[axis];
  });
  const geometry = new BufferGeometry();
  geometry.setAttribute(
    "position",
    new BufferAttribute(
      Float32Array.from(places, (value) => value / 32767),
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
  geometry.setIndex(new BufferAttribute(corners, 1));
  geometry.computeBoundingSphere();
  return keepAlive(geometry);
}

function bytes(text: string): ArrayBuffer {
  return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)).buffer;
}
