/**
 * Particle shaders. Position, rotation, size and fade are computed on the GPU from the values at birth, so live
 * particles cost no CPU time. Glowing particles start white-hot and cool down to their colour.
 */
import { DoubleSide, ShaderMaterial } from "three";
import { CLOUD_NOISE, cloudUniforms } from "./cloud-noise";
import { SHIP_FADE, shipFadeUniforms } from "./ship-fade";

/** Downward acceleration of solid particles, in units per step². Particles that grow (smoke, fire, light) float. */
export const GRAVITY = 0.004;

/** Uniforms of all particle pools: the time in steps, and the size of a pixel in units at distance 1. */
export const particleView = { time: { value: 0 }, pixel: { value: 0 }, ...cloudUniforms, ...shipFadeUniforms };

/** The shader's numbers for the flat shapes, which are drawn on quads. */
export const KINDS = { glow: 0, ring: 1, disk: 2, orb: 3, smoke: 4 };

/**
 * The attribute names and sizes must match LAYOUT in the particle pool, which fills them. Gravity
 * adds up as in a step-by-step simulation that moves first and accelerates after: at 10 steps a
 * particle has fallen 0.004 * 0.5 * 10 * 9 = 0.18 units, and the max keeps it from rising during
 * its first, fractional step. Heat fades much faster than opacity: at half of its life a light has
 * half its opacity but an eighth of its heat. With normal blending heat stays 0.
 */
const FLIGHT = /* glsl */ `
  attribute vec4 birth;   // position, and the step of birth
  attribute vec4 flight;  // velocity per step, and steps to live
  attribute vec4 turn;    // rotation, and spin per step; for round particles x is their kind
  attribute vec4 extent;  // size on each axis, and growth per step as a share of it
  attribute vec4 tint;    // colour and opacity
  attribute float light;  // 1: additive blending; 0: normal blending
  attribute float own;    // 1: emitted by the player's ship, so it doesn't fade out over the hull
  uniform float time;
  uniform float pixel;
  varying vec4 vTint;
  varying float vOwn;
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
    vOwn = own;
    vHeat = light * left * left * left;
  }
`;

/**
 * Tone mapping and colour space conversion work on gl_FragColor, so they must run before the
 * colour is multiplied by its cover; afterwards they would bend the faded values too. The alpha
 * written last only says how much background is hidden: a light with cover 0.5 and dense 0.9 gets
 * 0.45, so 55 % of the background stays. Normal blending ignores dense. In `glowing`, a heat of
 * 0.5 gives the square root of the colour and 1 gives white.
 */
const OUTPUT = /* glsl */ `
  varying vec4 vTint;
  varying float vOwn;
  varying float vLight;
  varying float vHeat;

  ${SHIP_FADE}

  /** Makes a colour paler with more heat, and finally white. */
  vec3 glowing(vec3 color, float heat) {
    return mix(mix(color, sqrt(color), min(1.0, heat * 2.0)), vec3(1.0), max(0.0, heat * 2.0 - 1.0));
  }

  /**
   * Outputs a colour with the opacity body. At dense = 0, light is purely additive, which looks pale over the bright
   * deck; at 1 it hides the background.
   */
  void show(vec3 color, float body, float dense) {
    float cover = vTint.a * body * max(vOwn, besideShip());
    gl_FragColor = vec4(color, 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    gl_FragColor = vec4(gl_FragColor.rgb * cover, cover * mix(1.0, dense, vLight));
  }
`;

/** Splinters and debris: small solid meshes that tumble. */
const BODY_VERTEX = /* glsl */ `
  ${FLIGHT}
  varying vec3 vSpot;
  varying vec3 vNormal;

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
    mat3 rotation = turned(turn.xyz + turn.w * steps * vec3(1.0, 0.0, 0.7));
    vec4 middle = viewMatrix * vec4(placeAt(steps), 1.0);
    // Never thinner than a pixel and a half, or splinters would flicker.
    vec3 size = max(sizeAt(steps), vec3(-middle.z * pixel * 1.5));
    vSpot = position;
    vNormal = rotation * normal;
    gl_Position = projectionMatrix * (middle + viewMatrix * vec4(rotation * (position * size), 0.0));
  }
`;

/**
 * The spot is the vertex position before scaling, so the fade along z doesn't depend on the
 * particle's size. In a box z runs from -0.5 to 0.5: at 0.25 `along` is 0.75 and a light's opacity
 * 0.56, at the ends both are 0. Debris gets a factor of 2 on top, 1.3 at the sides and 0.6 below.
 */
const BODY_FRAGMENT = /* glsl */ `
  ${OUTPUT}
  varying vec3 vSpot;
  varying vec3 vNormal;

  void main() {
    // Glowing splinters are brightest in the middle and fade towards both ends. Debris is lit from above.
    float along = 1.0 - 4.0 * vSpot.z * vSpot.z;
    vec3 color = vTint.rgb * mix(1.3 + 0.7 * normalize(vNormal).y, 1.3, vLight);
    show(glowing(color, vHeat * along * 0.6) * (1.0 + vHeat * 3.0 * along), mix(1.0, along * along, vLight), 0.9);
  }
`;

/** Round particles on quads: glows, orbs and smoke face the camera, rings and disks are horizontal. */
const ROUND_VERTEX = /* glsl */ `
  ${FLIGHT}
  varying vec2 vSpot;
  varying float vKind;
  varying vec2 vSeed;

  void main() {
    float steps = age();
    fade(steps);
    vSpot = position.xy;
    vKind = turn.x;
    vSeed = fract(birth.xz * 7.31 + birth.w * 0.37) * 40.0;
    vec4 middle = viewMatrix * vec4(placeAt(steps), 1.0);
    vec2 size = max(sizeAt(steps).xy, vec2(-middle.z * pixel * 1.5));
    vec2 corner = position.xy * size;
    bool isFlat = vKind > 0.5 && vKind < 2.5;
    gl_Position = projectionMatrix
      * (middle + (isFlat ? viewMatrix * vec4(corner.x, 0.0, corner.y, 0.0) : vec4(corner, 0.0, 0.0)));
    // Large clouds are moved toward the camera, so that the deck doesn't cut them in half.
    float depth = isFlat ? 0.0 : clamp(size.x - 0.8, 0.0, -middle.z - 1.0);
    vec4 front = projectionMatrix * (middle + vec4(0.0, 0.0, depth, 0.0));
    if (depth > 0.0) gl_Position.z = front.z / front.w * gl_Position.w;
  }
`;

/**
 * The limits for the kind lie halfway between the numbers in KINDS. Smoke and rings return early,
 * so the last lines draw glows, disks and orbs, of which orbs get the fainter halo. A ring's line
 * lies at 0.86 of the quad, and QUAD_SCALE enlarges the quad by 1 / 0.86 so that the line ends up
 * at the requested radius; change both together. The seed comes from place and step of birth, so a
 * cloud keeps its pattern for life.
 */
const ROUND_FRAGMENT = /* glsl */ `
  ${OUTPUT}
  varying vec2 vSpot;
  varying float vKind;
  varying vec2 vSeed;

  ${CLOUD_NOISE}

  void main() {
    float r = length(vSpot);
    if (r > 1.0) discard;
    float rim = 1.0 - r;
    if (vKind > 3.5) {
      float ragged = cloud(vSpot * 2.3 + vSeed) * 0.65 + cloud(vSpot * 5.1 + vSeed) * 0.35;
      float body = smoothstep(0.0, 0.75, rim * 1.5 - ragged * 0.6);
      show(vTint.rgb * (1.5 + 0.9 * vSpot.y + 0.8 * ragged), body, 1.0);
      return;
    }
    if (vKind > 0.5 && vKind < 1.5) {
      // Never thinner than a pixel, or it would flicker.
      float off = (r - 0.86) / max(0.04, fwidth(r));
      float line = exp(-off * off);
      float haze = 0.14 * smoothstep(0.3, 0.86, r) * step(r, 0.86);
      show(glowing(vTint.rgb, line * 0.4 * vHeat) * (1.1 + vHeat), line + haze, 0.95);
      return;
    }
    float core = exp(-r * r * 18.0);
    vec3 color = glowing(vTint.rgb, core * (0.2 + 0.5 * vHeat)) * (1.0 + 0.6 * vHeat + core * (0.6 + vHeat * 1.4));
    float halo = vKind > 2.5 ? 0.3 * rim * rim : pow(rim, 1.6);
    show(color, max(core, halo), 0.65 + 0.3 * core);
  }
`;

/**
 * The uniforms object is shared, not copied, so one update per frame reaches every material made
 * with it. Premultiplied alpha has to stay on because `show` outputs colours already multiplied by
 * their cover; this is also what lets additive and normal particles share a draw call. Both sides
 * are drawn because the front of a horizontal quad points down, and rings would vanish when seen
 * from above.
 */
function material(vertexShader: string, fragmentShader: string, uniforms = particleView): ShaderMaterial {
  const result = new ShaderMaterial({
    uniforms,
    vertexShader,
    fragmentShader,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  });
  result.userData.keepAlive = true;
  return result;
}

export const bodyMaterial = () => material(BODY_VERTEX, BODY_FRAGMENT);
/**
 * Other uniforms need all entries of `particleView`, and whoever passes separate value objects
 * must also keep their time and pixel size current.
 */
export const roundMaterial = (uniforms = particleView) => material(ROUND_VERTEX, ROUND_FRAGMENT, uniforms);
