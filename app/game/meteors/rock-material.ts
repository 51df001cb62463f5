/**
 * The surface of a burning rock: dark stone with glowing cracks, white-hot where
 * it meets the air. The heat stays below however the rock tumbles.
 */
import { Color, MeshStandardMaterial } from "three";
import { keepAlive } from "../scene/shared-marks";

const NOISE = /* glsl */ `
  varying vec3 vRock;
  varying vec3 vOutward;

  float rockHash(vec3 p) {
    p = fract(p * 0.3183099 + 0.1);
    p *= 17.0;
    return fract(p.x * p.y * p.z * (p.x + p.y + p.z));
  }

  float rockNoise(vec3 p) {
    vec3 cell = floor(p);
    vec3 f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(
      mix(mix(rockHash(cell), rockHash(cell + vec3(1, 0, 0)), f.x),
          mix(rockHash(cell + vec3(0, 1, 0)), rockHash(cell + vec3(1, 1, 0)), f.x), f.y),
      mix(mix(rockHash(cell + vec3(0, 0, 1)), rockHash(cell + vec3(1, 0, 1)), f.x),
          mix(rockHash(cell + vec3(0, 1, 1)), rockHash(cell + vec3(1, 1, 1)), f.x), f.y), f.z);
  }
`;

const HEAT = /* glsl */ `
  float grain = rockNoise(vRock * 7.0);
  diffuseColor.rgb *= 0.5 + 0.8 * grain;
  float vein = 1.0 - abs(rockNoise(vRock * 2.7 + grain * 0.5 + 3.7) * 2.0 - 1.0);
  vein *= smoothstep(0.4, 0.62, rockNoise(vRock * 1.9 + 11.0));
  float below = smoothstep(0.15, 1.0, -normalize(vOutward).y);
  float heat = smoothstep(0.84, 1.0, vein) * (0.45 + 0.4 * below) + below * (0.55 + 0.45 * grain);
  vec3 glow = min(emissive, vec3(1.0));
  vec3 hot = mix(pow(glow, vec3(2.2)), vec3(1.0, 0.8, 0.4), clamp(heat - 0.8, 0.0, 0.5));
  // Only the flash of a hit glows brighter than 1: it lights up all of the rock.
  float flash = max(0.0, max(emissive.r, max(emissive.g, emissive.b)) - 1.0);
  totalEmissiveRadiance = glow * 0.02 + hot * heat * 1.4 + emissive * flash * 4.0;
`;

/** What all of them are made of; their own colour only tinges it. */
const BASALT = new Color(0x150f0c);

/** One material for all rocks of a colour; `glow` is the colour of their heat. */
export function createRockMaterial(stone: number, glow: number): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    color: new Color(stone).multiplyScalar(0.13).lerp(BASALT, 0.6),
    emissive: glow,
    roughness: 0.92,
    metalness: 0.08,
  });
  material.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader
      .replace("#include <common>", "#include <common>\nvarying vec3 vRock;\nvarying vec3 vOutward;")
      .replace(
        "#include <begin_vertex>",
        "#include <begin_vertex>\nvRock = position;\nvOutward = mat3(modelMatrix) * normal;",
      );
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", `#include <common>\n${NOISE}`)
      .replace("#include <emissivemap_fragment>", HEAT);
  };
  material.customProgramCacheKey = () => "burning rock";
  return keepAlive(material);
}
