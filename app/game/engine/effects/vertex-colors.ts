/** Merges geometries of different colours into one with vertex colours, so that the whole object is one draw call. */
import { type BufferGeometry, Float32BufferAttribute } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { linearColor } from "../../core/scene/linear-colour";

/** The material must have `vertexColors` on. */
export function mergeWithVertexColors(...parts: [BufferGeometry, number][]): BufferGeometry {
  return mergeGeometries(
    parts.map(([shape, color]) => {
      const tone = linearColor(color).toArray();
      const colors = Array.from({ length: shape.getAttribute("position").count }, () => tone).flat();
      return shape.setAttribute("color", new Float32BufferAttribute(colors, 3));
    }),
  );
}
