/**
 * Merges shapes with different surfaces into one geometry, so that they need only one draw call: each vertex stores its
 * surface's colour and finish. Parts with the surface "accent" glow in the material's own colour instead.
 */
import { type BufferGeometry, MeshStandardMaterial, type WebGLProgramParametersWithUniforms } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { constantAttribute } from "../../engine/scene/model-geometry";
import type { Surface } from "./design";
import { finishOf, paint } from "./materials";

export type PartSurface = Surface | "accent";

/** The value of the `surface` attribute's first component (1 = lit, 0 = lamp) that marks an accent. */
const ACCENT = -1;

/** Merges copies of the shapes, each with its surface. */
export function mergeParts(
  pieces: readonly (readonly [shape: BufferGeometry, surface: PartSurface])[],
): BufferGeometry {
  const merged = mergeGeometries(
    pieces.map(([shape, surface]) => {
      const piece = shape.clone();
      piece.deleteAttribute("uv");
      const [color, metal, rough, kind] = surface === "accent" ? ([0, 0, 0, "neon"] as const) : surface;
      const finish = finishOf(metal, rough, kind);
      const lighting = surface === "accent" ? ACCENT : finish.isLit ? 1 : 0;
      const { count } = piece.getAttribute("position");
      if (!piece.index) piece.setIndex([...Array(count).keys()]);
      piece.setAttribute("color", constantAttribute(paint(color).toArray(), count));
      piece.setAttribute("surface", constantAttribute([lighting, finish.glow, finish.rough, finish.metal], count));
      return piece;
    }),
  );
  merged.userData = {};
  merged.computeBoundingSphere();
  return merged;
}

/** Creates a material for merged parts; `glow` scales the light of their lamps. The caller owns it. */
export function mergedPartsMaterial(accent = 0, glow = 1): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ color: paint(accent), emissive: 0xffffff, vertexColors: true });
  material.emissiveIntensity = glow;
  material.onBeforeCompile = useVertexSurfaces;
  return material;
}

function useVertexSurfaces(shader: WebGLProgramParametersWithUniforms): void {
  shader.vertexShader = shader.vertexShader
    .replace("#include <common>", "#include <common>\nattribute vec4 surface;\nvarying vec4 vSurface;")
    .replace("#include <begin_vertex>", "#include <begin_vertex>\nvSurface = surface;");
  shader.fragmentShader = shader.fragmentShader
    .replace("#include <common>", "#include <common>\nvarying vec4 vSurface;")
    .replace(
      "#include <color_fragment>",
      `vec3 tone = vSurface.x < -0.5 ? diffuse : vColor.rgb;
      diffuseColor.rgb = tone * max(0.0, vSurface.x);`,
    )
    .replace("#include <roughnessmap_fragment>", "float roughnessFactor = vSurface.z;")
    .replace("#include <metalnessmap_fragment>", "float metalnessFactor = vSurface.w;")
    .replace(
      "#include <emissivemap_fragment>",
      "totalEmissiveRadiance = tone * vSurface.y * (vSurface.x > 0.5 ? 1.0 : emissive.r);",
    );
}
