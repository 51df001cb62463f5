/** Soft noise from 0 to 1 for shaders that draw smoke, fire and soot: `cloud(at)`. */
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
`;
