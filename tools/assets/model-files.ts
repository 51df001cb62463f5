/** Writes geometries as OBJ or COLLADA files, with positions and faces only: the game computes the normals. */
import type { BufferGeometry } from "three";
import { mergeGeometries, mergeVertices } from "three/examples/jsm/utils/BufferGeometryUtils.js";

/**
 * `mergeGeometries` accepts either only indexed or only non-indexed parts, so indexed ones are
 * unrolled first. The parts must also have the same set of attributes.
 */
export const mergeShapes = (...parts: BufferGeometry[]) =>
  mergeGeometries(parts.map((part) => (part.index ? part.toNonIndexed() : part)));

/** Writes several shapes to one OBJ file. `header` is the line before each shape, such as `usemtl name`. */
export function toObj(shapes: readonly { header: string; geometry: BufferGeometry }[]): string {
  const lines: string[] = [];
  // OBJ counts vertices from 1 and across the whole file. If the first shape has 8 vertices,
  // `before` becomes 9, and the next shape's face 0 1 2 is written as 9 10 11.
  let before = 1;
  for (const { header, geometry } of shapes) {
    const { vertices, faces } = toVertices(geometry);
    lines.push(header, ...vertices.map((vertex) => `v ${vertex.join(" ")}`));
    lines.push(...faces.map((face) => `f ${face.map((i) => i + before).join(" ")}`));
    before += vertices.length;
  }
  return `${lines.join("\n")}\n`;
}

export function toCollada(name: string, geometry: BufferGeometry): string {
  const { vertices, faces } = toVertices(geometry);
  const values = vertices.flat();
  // The ids form a chain: triangles refer to the vertices, these to the positions, and the
  // accessor to the array. An id and its reference must change together. Unlike in OBJ, indices
  // start at 0.
  return `<?xml version="1.0" encoding="utf-8"?>
<COLLADA xmlns="http://www.collada.org/2005/11/COLLADASchema" version="1.4.1">
  <asset><unit name="meter" meter="1"/><up_axis>Y_UP</up_axis></asset>
  <library_geometries>
    <geometry id="${name}" name="${name}">
      <mesh>
        <source id="${name}-positions">
          <float_array id="${name}-array" count="${values.length}">${values.join(" ")}</float_array>
          <technique_common>
            <accessor source="#${name}-array" count="${vertices.length}" stride="3">
              <param name="X" type="float"/><param name="Y" type="float"/><param name="Z" type="float"/>
            </accessor>
          </technique_common>
        </source>
        <vertices id="${name}-vertices"><input semantic="POSITION" source="#${name}-positions"/></vertices>
        <triangles count="${faces.length}">
          <input semantic="VERTEX" source="#${name}-vertices" offset="0"/>
          <p>${faces.flat().join(" ")}</p>
        </triangles>
      </mesh>
    </geometry>
  </library_geometries>
</COLLADA>
`;
}

/** The geometry's unique vertex positions, rounded to thousandths, and its triangles as indices. */
function toVertices(geometry: BufferGeometry): { vertices: number[][]; faces: number[][] } {
  // The clone protects the caller's geometry, because attributes are deleted next.
  const plain = geometry.clone();
  // `mergeVertices` compares all attributes, so corners at one place with different normals or UVs
  // would stay separate.
  for (const name of Object.keys(plain.attributes)) if (name !== "position") plain.deleteAttribute(name);
  const merged = mergeVertices(plain, 1e-3);
  const position = merged.getAttribute("position");
  const index = merged.getIndex()?.array ?? [];
  const vertices = Array.from({ length: position.count }, (_, i) =>
    [position.getX(i), position.getY(i), position.getZ(i)].map((value) => Number(value.toFixed(3))),
  );
  // The merge also gives a non-indexed geometry an index, so three entries in a row are one
  // triangle.
  const faces = Array.from({ length: index.length / 3 }, (_, i) => [...index.slice(i * 3, i * 3 + 3)]);
  // Merging can pull corners of a tiny triangle together. A face such as 4 4 7 has no area and is
  // dropped.
  return { vertices, faces: faces.filter(([a, b, c]) => a !== b && b !== c && a !== c) };
}
