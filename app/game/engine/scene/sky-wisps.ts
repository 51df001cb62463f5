/**
 * Fine wisps in the clouds of the painted sky. A panorama texture with this much detail would be huge, so the GPU
 * renders the wisps once into a cube map that all skies share. Low quality has none, except on fast phones.
 */
import {
  BackSide,
  BoxGeometry,
  CubeCamera,
  Mesh,
  MeshBasicMaterial,
  RedFormat,
  Scene,
  ShaderMaterial,
  WebGLCubeRenderTarget,
} from "three";
import { isContextLost, stage } from "../../core/state/stage";
import { convertPaint } from "./canvas-textures";
import { skyPicture, updateSkyPicture } from "./sky-picture";

/** GLSL: `mist(at)` is 3D value noise from 0 to 1. */
export const MIST = /* glsl */ `
  float grainAt(vec3 cell) {
    return fract(sin(dot(cell, vec3(127.1, 311.7, 74.7))) * 43758.5453);
  }

  float mist(vec3 at) {
    vec3 cell = floor(at);
    vec3 f = at - cell;
    f = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
    vec2 e = vec2(0.0, 1.0);
    return mix(
      mix(mix(grainAt(cell), grainAt(cell + e.yxx), f.x), mix(grainAt(cell + e.xyx), grainAt(cell + e.yyx), f.x), f.y),
      mix(mix(grainAt(cell + e.xxy), grainAt(cell + e.yxy), f.x), mix(grainAt(cell + e.xyy), grainAt(cell + e.yyy), f.x), f.y),
      f.z
    );
  }
`;

const WISPS_FRAGMENT = /* glsl */ `
  varying vec3 vWay;

  ${MIST}
  /** Thread-like noise from 0 to 1. Each octave is rotated, so that no grid is visible. */
  float wisps(vec3 way) {
    const mat3 turn = mat3(0.36, -0.8, 0.48, 0.48, 0.6, 0.64, -0.8, 0.0, 0.6);
    vec3 at = turn * (way * 9.0);
    float flow = mist(at) - 0.5;
    at += vec3(0.9 * flow, 0.9 * (mist(at.yzx + 9.0) - 0.5), -0.5 * flow);
    float sum = 0.0;
    float share = 0.5;
    for (int octave = 0; octave < 4; octave++) {
      at = turn * at * 2.1 + 3.7;
      sum += share * (1.0 - abs(2.0 * mist(at) - 1.0));
      share *= 0.55;
    }
    return sum;
  }

  void main() {
    gl_FragColor = vec4(wisps(normalize(vWay)), 0.0, 0.0, 1.0);
  }
`;

const cubeMap = { value: null as WebGLCubeRenderTarget["texture"] | null };

/** Renders the cube map. The noise is too expensive to compute in every frame. */
function renderCubeMap(): void {
  const target = new WebGLCubeRenderTarget(1024, { format: RedFormat, depthBuffer: false });
  const material = new ShaderMaterial({
    side: BackSide,
    vertexShader:
      "varying vec3 vWay; void main() { vWay = position; gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0); }",
    fragmentShader: WISPS_FRAGMENT,
  });
  const box = new Mesh(new BoxGeometry(2, 2, 2), material);
  new CubeCamera(0.1, 4, target).update(stage.renderer, new Scene().add(box));
  box.geometry.dispose();
  material.dispose();
  cubeMap.value = target.texture;
}

/** Renders the cube map again with the next frame, after the WebGL context was lost. */
export function resetWisps(): void {
  cubeMap.value = null;
}

export function showWisps(sky: MeshBasicMaterial, areVisible: boolean): void {
  if (isContextLost()) return;
  if (!areVisible && sky.map) updateSkyPicture(sky.map);
  if (areVisible && !cubeMap.value) renderCubeMap();
  if (Boolean(sky.defines?.WISPS) === areVisible) return;
  sky.defines = areVisible ? { WISPS: 1 } : {};
  sky.needsUpdate = true;
}

export function skyMaterial(): MeshBasicMaterial {
  // Without dithering, the dark gradients show banding.
  const material = new MeshBasicMaterial({ side: BackSide, depthWrite: false, fog: false, dithering: true });
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, { threads: cubeMap, picture: skyPicture });
    shader.vertexShader = shader.vertexShader
      .replace("#include <common>", "#include <common>\nvarying vec3 vWay;")
      // At the far plane, behind everything else.
      .replace(
        "#include <project_vertex>",
        "#include <project_vertex>\nvWay = position;\ngl_Position.z = gl_Position.w;",
      );
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "#include <common>\nuniform samplerCube threads;\nvarying vec3 vWay;")
      .replace(
        "#include <map_fragment>",
        /* glsl */ `$&
        float thread = textureCube(threads, vWay).r;
        diffuseColor.rgb *= 0.58 + thread * thread;`,
      );
    convertPaint(shader);
    const withWisps = shader.fragmentShader.replace(
      "void main() {",
      /* glsl */ `
      #ifndef WISPS
        uniform sampler2D picture;
        void main() {
          gl_FragColor = texture2D(picture, vMapUv);
          #include <dithering_fragment>
        }
      #else
        void main() {`,
    );
    shader.fragmentShader = `${withWisps}\n#endif`;
  };
  return material;
}
