/**
 * GLSL noise functions from 0 to 1 for smoke, fire and soot. `cloud(at)` is value noise. `swirl(at)` is gradient noise:
 * it costs twice as much, but shows no grid artifacts on large close-up effects.
 */
export const CLOUD_NOISE = /* glsl */ `
  float grain(vec2 at) {
    return fract(sin(dot(at, vec2(127.1, 311.7))) * 43758.5453);
  }

  float cloud(vec2 at) {
    vec2 cell = floor(at);
    vec2 f = at - cell;
    f = f * f * (3.0 - 2.0 * f);
    return mix(
      mix(grain(cell), grain(cell + vec2(1.0, 0.0)), f.x),
      mix(grain(cell + vec2(0.0, 1.0)), grain(cell + vec2(1.0, 1.0)), f.x),
      f.y
    );
  }

  float slope(vec2 cell, vec2 way) {
    float angle = 6.2832 * grain(cell);
    return dot(vec2(cos(angle), sin(angle)), way);
  }

  float swirl(vec2 at) {
    vec2 cell = floor(at);
    vec2 f = at - cell;
    vec2 ease = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
    return 0.5 + 0.72 * mix(
      mix(slope(cell, f), slope(cell + vec2(1.0, 0.0), f - vec2(1.0, 0.0)), ease.x),
      mix(slope(cell + vec2(0.0, 1.0), f - vec2(0.0, 1.0)), slope(cell + vec2(1.0), f - vec2(1.0)), ease.x),
      ease.y
    );
  }
`;
