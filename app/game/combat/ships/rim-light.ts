/**
 * Two lights that make the player's ship stand out against the grey deck: a thin bright edge, which the shader adds to
 * the final colour where the surface faces away from the camera, and a brighter hull in a boss fight.
 */
import { Color, type Material, MeshStandardMaterial, type Object3D } from "three";
import { hullLight } from "../../engine/scene/lights";
import { materialsOf } from "../../engine/scene/shared-resources";

/** The uniforms that all materials with a rim light share. The colour is in sRGB. */
export const rim = { color: { value: new Color(0x49f5ff) }, strength: { value: 1.15 } };

const rimmed = new WeakSet<Material>();

/** Adds the rim light to all lit materials of a ship. Call it before the ship is first drawn. */
export function addRim(ship: Object3D): void {
  ship.traverse((node) => {
    for (const material of materialsOf(node)) {
      if (!(material instanceof MeshStandardMaterial) || rimmed.has(material)) continue;
      rimmed.add(material);
      addRimToShader(material);
    }
  });
}

function addRimToShader(material: MeshStandardMaterial): void {
  const previous = material.onBeforeCompile;
  const key = `${material.customProgramCacheKey()} rim`;
  material.customProgramCacheKey = () => key;
  material.onBeforeCompile = (shader, renderer) => {
    previous.call(material, shader, renderer);
    shader.uniforms.rimColor = rim.color;
    shader.uniforms.rimStrength = rim.strength;
    shader.uniforms.hullLight = hullLight;
    shader.fragmentShader = shader.fragmentShader
      .replace(
        "#include <common>",
        "#include <common>\nuniform vec3 rimColor;\nuniform float rimStrength;\nuniform float hullLight;",
      )
      .replace(
        "#include <dithering_fragment>",
        `float away = 1.0 - min(1.0, abs(dot(normalize(normal), normalize(vViewPosition))));
        gl_FragColor.rgb = gl_FragColor.rgb * hullLight + rimColor * pow(away, 2.8) * rimStrength;
        #include <dithering_fragment>`,
      );
  };
}
