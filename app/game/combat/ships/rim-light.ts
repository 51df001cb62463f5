/**
 * A thin bright edge round the pilot's ship, so that it stands out against the grey deck. It is laid over the finished
 * colour, where the surface turns away from the eye.
 */
import { Color, type Material, MeshStandardMaterial, type Object3D } from "three";
import { materialsOf } from "../../engine/scene/shared-marks";

/** The one rim of the pilot's ship; its colour is as it is seen. */
export const rim = { color: { value: new Color(0x49f5ff) }, strength: { value: 1.15 } };

const rimmed = new WeakSet<Material>();

/** Adds the rim to all that is lit on a ship. Call it before the ship is first drawn. */
export function addRim(ship: Object3D): void {
  ship.traverse((node) => {
    for (const material of materialsOf(node)) {
      if (!(material instanceof MeshStandardMaterial) || rimmed.has(material)) continue;
      rimmed.add(material);
      shineAtEdges(material);
    }
  });
}

function shineAtEdges(material: MeshStandardMaterial): void {
  const own = material.onBeforeCompile;
  const key = `${material.customProgramCacheKey()} rim`;
  material.customProgramCacheKey = () => key;
  material.onBeforeCompile = (shader, renderer) => {
    own.call(material, shader, renderer);
    shader.uniforms.rimColor = rim.color;
    shader.uniforms.rimStrength = rim.strength;
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "#include <common>\nuniform vec3 rimColor;\nuniform float rimStrength;")
      .replace(
        "#include <dithering_fragment>",
        `float away = 1.0 - min(1.0, abs(dot(normalize(normal), normalize(vViewPosition))));
        gl_FragColor.rgb += rimColor * pow(away, 2.8) * rimStrength;
        #include <dithering_fragment>`,
      );
  };
}
