/** Turns a flat list of triangle corners into a geometry of size 1 round the origin. */
import { BufferGeometry, Float32BufferAttribute, Vector3 } from "three";

export function flatGeometry(coordinates: number[]): BufferGeometry {
  if (!coordinates.every(Number.isFinite)) throw new Error("A corner of the model is no place.");
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(coordinates, 3));
  geometry.computeVertexNormals();
  return geometry;
}

/** Centred on the origin, with a largest side of 1. */
export function normalizeBufferGeometry(coordinates: number[]): BufferGeometry {
  const geometry = flatGeometry(coordinates);
  geometry.computeBoundingBox();
  const size = geometry.boundingBox?.getSize(new Vector3());
  const largest = size ? Math.max(size.x, size.y, size.z) : 0;
  geometry.center();
  const scale = largest > 0 ? 1 / largest : 1;
  return geometry.scale(scale, scale, scale);
}
