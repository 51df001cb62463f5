/**
 * Fine threads in the clouds of the painted sky. A picture of the whole sphere would have to be huge to be as sharp as the
 * deck, so the graphics card draws them; in low quality the picture stands alone.
 */
import type { MeshBasicMaterial } from "three";

const detail = { value: 0 };

/** From 0, the picture alone, to 1. */
export function setWisps(share: number): void {
  detail.value = share;
}

const WISPS = /* glsl */ `
  uniform float detail;
  varying vec3 vWay;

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

  /** Threads from 0 to 1. Each octave is turned against the last, so that no lattice shows. */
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
`;

export function addWisps(material: MeshBasicMaterial): void {
  material.onBeforeCompile = (shader) => {
    shader.uniforms.detail = detail;
    shader.vertexShader = shader.vertexShader
      .replace("#include <common>", "#include <common>\nvarying vec3 vWay;")
      .replace("#include <begin_vertex>", "#include <begin_vertex>\nvWay = normalize(position);");
    shader.fragmentShader = shader.fragmentShader.replace("#include <common>", `#include <common>\n${WISPS}`).replace(
      "#include <map_fragment>",
      /* glsl */ `#include <map_fragment>
        if (detail > 0.0) {
          float threads = wisps(normalize(vWay));
          diffuseColor.rgb *= mix(1.0, 0.58 + 1.0 * threads * threads, detail);
        }`,
    );
  };
}
