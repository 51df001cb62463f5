/** Writes geometries as OBJ or COLLADA files, with positions and faces only: the game computes the normals. */
import type { BufferGeometry } from "three";
import { mergeGeometries, mergeVertices } from "three/examples/jsm/utils/BufferGeometryUtils.js";

export const mergeShapes = (...parts: BufferGeometry[]) =>
  mergeGeometries(parts.map((part) => (part.index ? part.toNonIndexed() : part)));

/** Writes several shapes to one OBJ file. `opens` is the line before each shape, such as `usemtl name`. */
export function toObj(shapes: readonly { opens: string; geometry: BufferGeometry }[]): string {
  const lines: string[] = [];
  let before = 1;
  for (const { opens, geometry } of shapes) {
    const { places, faces } = bare(geometry);
    lines.push(opens, ...places.map((place) => `v ${place.join(" ")}`));
    lines.push(...faces.map((face) => `f ${face.map((i) => i + before).join(" ")}`));
    before += places.length;
  }
  return `${lines.join("\n")}\n`;
}

export function toCollada(name: string, geometry: BufferGeometry): string {
  const { places, faces } = bare(geometry);
  const values = places.flat();
  return `<?xml version="1.0" encoding="utf-8"?>
<COLLADA xmlns="http://www.collada.org/2005/11/COLLADASchema" version="1.4.1">
  <asset><unit name="meter" meter="1"/><up_axis>Y_UP</up_axis></asset>
  <library_geometries>
    <geometry id="${name}" name="${name}">
      <mesh>
        <source id="${name}-positions">
          <float_array id="${name}-array" count="${values.length}">${values.join(" ")}</float_array>
          <technique_common>
            <accessor source="#${name}-array" count="${places.length}" stride="3">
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
function bare(geometry: BufferGeometry): { places: number[][]; faces: number[][] } {
  const plain = geometry.clone();
  for (const name of Object.keys(plain.attributes)) if (name !== "position") plain.deleteAttribute(name);
  const merged = mergeVertices(plain, 1e-3);
  const position = merged.getAttribute("position");
  const index = merged.getIndex()?.array ?? [];
  const places = Array.from({ length: position.count }, (_, i) =>
    [position.getX(i), position.getY(i), position.getZ(i)].map((value) => Number(value.toFixed(3))),
  );
  const faces = Array.from({ length: index.length / 3 }, (_, i) => [...index.slice(i * 3, i * 3 + 3)]);
  return { places, faces: faces.filter(([a, b, c]) => a !== b && b !== c && a !== c) };
}
