/**
 * Coated shapes wear their materials in their vertices: of however many surfaces a thing is made, it is one draw. Where
 * the coat is "accent", the material's own colour shows, as light.
 */
import { type BufferGeometry, MeshStandardMaterial, type WebGLProgramParametersWithUniforms } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { repeated } from "../../engine/scene/model-geometry";
import type { Surface } from "./design";
import { finishOf, paint } from "./materials";

export type Coat = Surface | "accent";

/** What the shader reads as its share of light where the material's own colour shines. */
const ACCENT = -1;

/** Merges shapes, each in its coat; they stay as they are. */
export function coated(pieces: readonly (readonly [shape: BufferGeometry, coat: Coat])[]): BufferGeometry {
  const merged = mergeGeometries(
    pieces.map(([shape, coat]) => {
      const piece = shape.clone();
      piece.deleteAttribute("uv");
      const [color, metal, rough, kind] = coat === "accent" ? ([0, 0, 0, "neon"] as const) : coat;
      const finish = finishOf(metal, rough, kind);
      const share = coat === "accent" ? ACCENT : finish.isLit ? 1 : 0;
      const { count } = piece.getAttribute("position");
      if (!piece.index) piece.setIndex([...Array(count).keys()]);
      piece.setAttribute("color", repeated(paint(color).toArray(), count));
      piece.setAttribute("coat", repeated([share, finish.glow, finish.rough, finish.metal], count));
      return piece;
    }),
  );
  merged.userData = {};
  merged.computeBoundingSphere();
  return merged;
}

/** What coated shapes are drawn with; `glow` strengthens their lamps. It belongs to who asked for it. */
export function coatMaterial(accent = 0, glow = 1): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ color: paint(accent), emissive: 0xffffff, vertexColors: true });
  material.emissiveIntensity = glow;
  material.onBeforeCompile = readCoat;
  return material;
}

function readCoat(shader: WebGLProgramParametersWithUniforms): void {
  shader.vertexShader = shader.vertexShader
    .replace("#include <common>", "#include <common>\nattribute vec4 coat;\nvarying vec4 vCoat;")
    .replace("#include <begin_vertex>", "#include <begin_vertex>\nvCoat = coat;");
  shader.fragmentShader = shader.fragmentShader
    .replace("#include <common>", "#include <common>\nvarying vec4 vCoat;")
    .replace(
      "#include <color_fragment>",
      `vec3 tone = vCoat.x < -0.5 ? diffuse : vColor.rgb;
      diffuseColor.rgb = tone * max(0.0, vCoat.x);`,
    )
    .replace("#include <roughnessmap_fragment>", "float roughnessFactor = vCoat.z;")
    .replace("#include <metalnessmap_fragment>", "float metalnessFactor = vCoat.w;")
    .replace(
      "#include <emissivemap_fragment>",
      "totalEmissiveRadiance = tone * vCoat.y * (vCoat.x > 0.5 ? 1.0 : emissive.r);",
    );
}
