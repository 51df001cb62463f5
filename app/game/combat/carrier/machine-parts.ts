/** What drones and turrets are built of: grey metal, and lamps that glow in the machine's own colour. Equal machines are one draw. */
import { BufferAttribute, type BufferGeometry, MeshStandardMaterial } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

type Part = readonly [shape: BufferGeometry, tone: number | "lamp"];

/** The grey that the eye sees under the lights of the deck, as the material needs it. */
const metalOf = (tone: number) => 0.6 * tone ** 2.2;

/** Joins parts into one shape. A tone is the grey of the metal, 0 to 1. */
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
