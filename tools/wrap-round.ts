/** Lays a picture round a body: once from west to east, the first row at its north pole. */
import { type BufferGeometry, Float32BufferAttribute } from "three";

export function wrapRound(body: BufferGeometry): BufferGeometry {
  body.computeVertexNormals();
  const places = Array.from(body.getAttribute("position").array);
  const normals = Array.from(body.getAttribute("normal").array);
  const corners = Array.from(body.index?.array ?? []);
  const pictures: number[] = [];
  for (let i = 0; i < places.length; i += 3) {
    const [x = 0, y = 0, z = 0] = places.slice(i, i + 3);
    pictures.push(Math.atan2(z, x) / (2 * Math.PI) + 0.5, Math.acos(y / Math.hypot(x, y, z)) / Math.PI);
  }

  // Where the picture's ends meet, the corners on its near side get a twin beyond the far end.
  const twins = new Map<number, number>();
  const beyond = (corner: number): number => {
    let twin = twins.get(corner);
    if (twin === undefined) {
      twin = places.length / 3;
      twins.set(corner, twin);
      places.push(...places.slice(corner * 3, corner * 3 + 3));
      normals.push(...normals.slice(corner * 3, corner * 3 + 3));
      pictures.push((pictures[corner * 2] ?? 0) + 1, pictures[corner * 2 + 1] ?? 0);
    }
    return twin;
  };
  for (let face = 0; face < corners.length; face += 3) {
    const three = corners.slice(face, face + 3);
    const across = three.map((corner) => pictures[corner * 2] ?? 0);
    if (Math.max(...across) - Math.min(...across) < 0.5) continue;
    three.forEach((corner, i) => {
      if ((across[i] ?? 0) < 0.5) corners[face + i] = beyond(corner);
    });
  }
  return body
    .setAttribute("position", new Float32BufferAttribute(places, 3))
    .setAttribute("normal", new Float32BufferAttribute(normals, 3))
    .setAttribute("uv", new Float32BufferAttribute(pictures, 2))
    .setIndex(corners);
}
