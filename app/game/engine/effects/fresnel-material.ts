/** An additive material that glows at grazing angles (Fresnel), for energy shields and domes. */
import { AdditiveBlending, DoubleSide, ShaderMaterial } from "three";
import { linearColor } from "../../core/scene/linear-colour";

const VERTEX = /* glsl */ `
  varying vec3 vNormal;
  varying vec3 vView;

  void main() {
    vec4 place = modelViewMatrix * vec4(position, 1.0);
    vNormal = normalMatrix * normal;
    vView = -place.xyz;
    gl_Position = projectionMatrix * place;
  }
`;

const FRAGMENT = /* glsl */ `
  uniform vec3 light;
  varying vec3 vNormal;
  varying vec3 vView;

  void main() {
    float rim = 1.0 - abs(dot(normalize(vNormal), normalize(vView)));
    gl_FragColor = vec4(light * (0.07 + 0.8 * rim * rim * rim), 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
  }
`;

const materials = new Map<string, ShaderMaterial>();

/** Returns the shared material for a colour and a strength from 0 to 1. */
export function fresnelMaterial(color: number, strength = 1): ShaderMaterial {
  const key = `${color}:${strength}`;
  let material = materials.get(key);
  if (!material) {
    material = new ShaderMaterial({
      uniforms: { light: { value: linearColor(color).multiplyScalar(strength) } },
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
      side: DoubleSide,
    });
    material.userData.keepAlive = true;
    materials.set(key, material);
  }
  return material;
}
