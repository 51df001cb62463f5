/**
 * How a particle is drawn. The graphics card works out place, turn, size and
 * fade from what was written at birth, so a living particle costs the game
 * nothing. Light is white-hot at birth and cools into its colour; smoke is soft
 * at its edge.
 */
import { DoubleSide, NormalBlending, ShaderMaterial } from "three";

/** Speed that a solid particle gains downwards, in units per step. What spreads as it flies (smoke, fire, light) floats. */
export const GRAVITY = 0.004;

/** The pools' time in steps, shared by all materials. */
export const poolTime = { value: 0 };

const FLIGHT = /* glsl */ `
  attribute vec4 birth;   // place, and the step of birth
  attribute vec4 flight;  // velocity per step, and steps to live
  attribute vec4 turn;    // rotation, and spin per step; for light its kind
  attribute vec4 extent;  // size on each axis, and share of it gained per step
  attribute vec4 tint;    // colour and opacity
  attribute float light;  // 1: adds to what is behind it; 0: covers it
  uniform float time;
  varying vec4 vTint;
  varying float vLight;
  varying float vHeat;

  /** Steps since birth. */
  float age() {
    return max(0.0, time - birth.w);
  }

  vec3 placeAt(float steps) {
    float fall = extent.w > 0.0 ? 0.0 : ${GRAVITY} * 0.5 * steps * max(0.0, steps - 1.0);
    return birth.xyz + flight.xyz * steps - vec3(0.0, fall, 0.0);
  }

  vec3 sizeAt(float steps) {
    return extent.xyz * max(0.0, 1.0 + extent.w * steps);
  }

  void fade(float steps) {
    float left = clamp(1.0 - steps / flight.w, 0.0, 1.0);
    vTint = vec4(tint.rgb, tint.a * left);
    vLight = light;
    vHeat = light * left * left * left;
  }
`;

const OUTPUT = /* glsl */ `
  varying vec4 vTint;
  varying float vLight;
  varying float vHeat;

  /** Writes a colour with its cover; light covers nothing. */
  void show(vec3 color, float cover) {
    gl_FragColor = vec4(color, 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    gl_FragColor = vec4(gl_FragColor.rgb * cover, cover * (1.0 - vLight));
  }
`;

/** Sparks, orbs, smoke and debris: small bodies that tumble. */
const BODY_VERTEX = /* glsl */ `
  ${FLIGHT}
  varying vec3 vSpot;
  varying vec3 vNormal;
  varying vec3 vEye;

  mat3 turned(vec3 angles) {
    vec3 s = sin(angles);
    vec3 c = cos(angles);
    return mat3(1.0, 0.0, 0.0, 0.0, c.x, s.x, 0.0, -s.x, c.x)
      * mat3(c.y, 0.0, -s.y, 0.0, 1.0, 0.0, s.y, 0.0, c.y)
      * mat3(c.z, s.z, 0.0, -s.z, c.z, 0.0, 0.0, 0.0, 1.0);
  }

  void main() {
    float steps = age();
    fade(steps);
    vec3 size = sizeAt(steps);
    mat3 rotation = turned(turn.xyz + turn.w * steps * vec3(1.0, 0.0, 0.7));
    vec4 place = viewMatrix * vec4(placeAt(steps) + rotation * (position * size), 1.0);
    vSpot = position;
    vNormal = (viewMatrix * vec4(rotation * (normal / max(size, 1e-4)), 0.0)).xyz;
    vEye = -place.xyz;
    gl_Position = projectionMatrix * place;
  }
`;

const BODY_FRAGMENT = /* glsl */ `
  ${OUTPUT}
  uniform float ball;    // 1: a ball, soft towards its rim
  varying vec3 vSpot;
  varying vec3 vNormal;
  varying vec3 vEye;

  void main() {
    vec3 normal = normalize(vNormal);
    float facing = abs(dot(normal, normalize(vEye)));
    // A ball thins out to its rim, a glowing splinter to its tips.
    float along = 1.0 - 3.4 * vSpot.z * vSpot.z;
    float body = mix(mix(1.0, along, vLight), facing * facing, ball);
    // What covers is lit from above, so that smoke has a body and debris has sides.
    vec3 color = vTint.rgb * mix(0.72 + 0.4 * normal.y, 1.0, vLight);
    color = mix(color, vec3(1.0), vHeat * body * 0.75) * (1.0 + vHeat * 1.5);
    show(color, vTint.a * body);
  }
`;

/** Glows that face the camera, and rings and disks that lie flat. */
const LIGHT_VERTEX = /* glsl */ `
  ${FLIGHT}
  varying vec2 vSpot;
  varying float vKind;

  void main() {
    float steps = age();
    fade(steps);
    vSpot = position.xy;
    vKind = turn.x;
    vec2 corner = position.xy * sizeAt(steps).xy;
    vec3 place = placeAt(steps);
    vec4 seen = vKind < 0.5
      ? viewMatrix * vec4(place, 1.0) + vec4(corner, 0.0, 0.0)
      : viewMatrix * vec4(place + vec3(corner.x, 0.0, corner.y), 1.0);
    gl_Position = projectionMatrix * seen;
  }
`;

const LIGHT_FRAGMENT = /* glsl */ `
  ${OUTPUT}
  varying vec2 vSpot;
  varying float vKind;

  void main() {
    float r = length(vSpot);
    if (r > 1.0) discard;
    float rim = (1.0 - r) * (1.0 - r);
    float core = exp(-r * r * 22.0);
    float shape = rim;
    if (vKind > 0.5 && vKind < 1.5) {
      // Never thinner than a pixel, or it would flicker.
      float width = max(0.035, fwidth(r));
      float off = (r - 0.86) / width;
      core = exp(-off * off);
      shape = core + 0.16 * smoothstep(0.3, 0.86, r) * step(r, 0.86);
    }
    vec3 color = mix(vTint.rgb, vec3(1.0), core * (0.25 + 0.6 * vHeat)) * (1.0 + core * vHeat * 2.0);
    show(color, vTint.a * shape);
  }
`;

function material(vertexShader: string, fragmentShader: string, ball: number): ShaderMaterial {
  const made = new ShaderMaterial({
    uniforms: { time: poolTime, ball: { value: ball } },
    vertexShader,
    fragmentShader,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    blending: NormalBlending,
    premultipliedAlpha: true,
  });
  made.userData.keepAlive = true;
  return made;
}

export const bodyMaterial = (isBall: boolean) => material(BODY_VERTEX, BODY_FRAGMENT, isBall ? 1 : 0);
export const lightMaterial = () => material(LIGHT_VERTEX, LIGHT_FRAGMENT, 0);
