/** Fewer triangles for models that are small on the screen. */
import { BufferAttribute, type BufferGeometry } from "three";

/**
 * Returns a copy of an indexed model in which points closer together than a cell are one. `cells` is how many of them
 * fit along the model's longest side. All points keep their own normals and colours, so it is lit as before.
 */
export function simplify(model: BufferGeometry, cells: number): BufferGeometry {
  const result = model.clone();
  const position = result.getAttribute("position");
  const index = result.getIndex();
  if (!index) return result;
  result.computeBoundingBox();
  const { min, max } = result.boundingBox as NonNullable<typeof result.boundingBox>;
  const cell = Math.max(max.x - min.x, max.y - min.y, max.z - min.z) / cells;

  /** The first point in each cell, and for each point the one that it moves to. */
  const firstIn = new Map<number, number>();
  const target = new Uint32Array(position.count);
  for (let i = 0; i < position.count; i++) {
    const column = Math.floor((position.getX(i) - min.x) / cell);
    const row = Math.floor((position.getY(i) - min.y) / cell);
    const key = (column * 1024 + row) * 1024 + Math.floor((position.getZ(i) - min.z) / cell);
    const first = firstIn.get(key) ?? i;
    firstIn.set(key, first);
    target[i] = first;
    position.setXYZ(i, position.getX(first), position.getY(first), position.getZ(first));
  }

  const corners: number[] = [];
  for (let i = 0; i < index.count; i += 3) {
    const [a, b, c] = [index.getX(i), index.getX(i + 1), index.getX(i + 2)];
    if (target[a] !== target[b] && target[b] !== target[c] && target[c] !== target[a]) corners.push(a, b, c);
  }
  result.setIndex(new BufferAttribute(new Uint32Array(corners), 1));
  return result;
}
