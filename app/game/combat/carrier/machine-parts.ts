/**
 * The geometry and material of drones and turret bases: grey metal, and lamps that glow in the instance's colour. All
 * machines of a kind are one draw call.
 */
import { BufferAttribute, type BufferGeometry, MeshStandardMaterial } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

type Part = readonly [shape: BufferGeometry, tone: number | "lamp"];

/** Converts the grey that the metal should look like under the deck's lights into the material's colour. */
const metalOf = (tone: number) => 0.6 * tone ** 2.2;

/** Merges parts into one geometry. A part's tone is the grey of its metal (0 to 1), or "lamp". */
export function assemble(...parts: Part[]): BufferGeometry {
  return mergeGeometries(
    parts.map(([shape, tone]) => {
      const piece = shape.index ? shape.toNonIndexed() : shape;
      piece.deleteAttribute("uv");
      const count = piece.getAttribute("position").count;
      const grey = tone === "lamp" ? 0 : metalOf(tone);
      piece.setAttribute("color", new BufferAttribute(new Float32Array(3 * count).fill(grey), 3));
      piece.setAttribute("lamp", new BufferAttribute(new Float32Array(count).fill(tone === "lamp" ? 1 : 0), 1));
      return piece;
    }),
  );
}

export function machineMaterial(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    vertexColors: true,
    flatShading: true,
    roughness: 0.42,
    metalness: 0.35,
  });
  material.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader
      .replace("#include <common>", "#include <common>\nattribute float lamp;\nvarying vec3 vLamp;")
      .replace("#include <color_vertex>", "vColor = vec4(color, 1.0);\nvLamp = lamp * instanceColor;");
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "#include <common>\nvarying vec3 vLamp;")
      .replace("#include <emissivemap_fragment>", "totalEmissiveRadiance += vLamp;");
  };
  material.customProgramCacheKey = () => "carrierMachine";
  return material;
}
