/** Adds normals and spherical UVs to a shape: u goes around it once, v runs from the north pole to the south pole. */
import { type BufferGeometry, Float32BufferAttribute } from "three";

export function addSphereUvs(body: BufferGeometry): BufferGeometry {
  body.computeVertexNormals();
  const positions = Array.from(body.getAttribute("position").array);
  const normals = Array.from(body.getAttribute("normal").array);
  const corners = Array.from(body.index?.array ?? []);
  const uvs: number[] = [];
  for (let i = 0; i < positions.length; i += 3) {
    const [x = 0, y = 0, z = 0] = positions.slice(i, i + 3);
    uvs.push(Math.atan2(z, x) / (2 * Math.PI) + 0.5, Math.acos(y / Math.hypot(x, y, z)) / Math.PI);
  }

  // Triangles that cross the texture's seam get copies of their vertices on the near side, with u increased by 1.
  const copies = new Map<number, number>();
  const copyBeyondSeam = (corner: number): number => {
    let copy = copies.get(corner);
    if (copy === undefined) {
      copy = positions.length / 3;
      copies.set(corner, copy);
      positions.push(...positions.slice(corner * 3, corner * 3 + 3));
      normals.push(...normals.slice(corner * 3, corner * 3 + 3));
      uvs.push((uvs[corner * 2] ?? 0) + 1, uvs[corner * 2 + 1] ?? 0);
    }
    return copy;
  };
  for (let face = 0; face < corners.length; face += 3) {
    const three = corners.slice(face, face + 3);
    const across = three.map((corner) => uvs[corner * 2] ?? 0);
    if (Math.max(...across) - Math.min(...across) < 0.5) continue;
    three.forEach((corner, i) => {
      if ((across[i] ?? 0) < 0.5) corners[face + i] = copyBeyondSeam(corner);
    });
  }
  return body
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("normal", new Float32BufferAttribute(normals, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2))
    .setIndex(corners);
}
