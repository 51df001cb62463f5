/** Solid parts of several colours in one shape, so that the whole thing is one draw. */
import { type BufferGeometry, Float32BufferAttribute } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { lightOf } from "../../core/scene/light-colour";

/** Its material must have `vertexColors` on. */
export function paintedShape(...parts: [BufferGeometry, number][]): BufferGeometry {
  return mergeGeometries(
    parts.map(([shape, color]) => {
      const tone = lightOf(color).toArray();
      const colors = Array.from({ length: shape.getAttribute("position").count }, () => tone).flat();
      return shape.setAttribute("color", new Float32BufferAttribute(colors, 3));
    }),
  );
}
