/** Builds geometries from plain coordinate lists. */
import { BufferAttribute, BufferGeometry, Float32BufferAttribute, Vector3 } from "three";

/** A non-indexed geometry with flat shading. */
export function flatGeometry(coordinates: number[]): BufferGeometry {
  if (!coordinates.every(Number.isFinite)) throw new Error("The model has an invalid vertex position.");
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(coordinates, 3));
  geometry.computeVertexNormals();
  return geometry;
}

/** A geometry centred on the origin whose longest side is 1. */
export function normalizeBufferGeometry(coordinates: number[]): BufferGeometry {
  const geometry = flatGeometry(coordinates);
  geometry.computeBoundingBox();
  const size = geometry.boundingBox?.getSize(new Vector3());
  const largest = size ? Math.max(size.x, size.y, size.z) : 0;
  geometry.center();
  const scale = largest > 0 ? 1 / largest : 1;
  return geometry.scale(scale, scale, scale);
}

/** An attribute with the same values for each of `count` vertices. */
export function constantAttribute(values: readonly number[], count: number): BufferAttribute {
  const array = new Float32Array(values.length * count);
  for (let start = 0; start < array.length; start += values.length) array.set(values, start);
  return new BufferAttribute(array, values.length);
}
