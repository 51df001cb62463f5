/** The light of what bursts, meteors and ships: balls of fire, flashes and a ring on the deck, all in one draw. */
import { Color, DoubleSide, ShaderMaterial, type Vector3Like } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { clamp01, mix } from "../../core/values/rounding";
import { CLEAR_VIEW, clearView } from "./clear-view";
import { CLOUD_NOISE } from "./cloud-noise";
import { QuadPool } from "./quad-pool";

/** How size and strength go from the beginning (0) to the end (1) of a light's life. */
interface Kind {
  /** Seconds; what is larger than a unit burns longer. */
  life: number;
  /**
   * Width of the quad as a multiple of the light's radius, so 2 just covers the radius on both
   * sides.
   */
  size(share: number): number;
  /**
   * Goes into the alpha of the tint, by which the shader multiplies both colour and cover.
   */
  strength(share: number): number;
  /** What the shader draws: a soft light, a ring on the deck, a rock that bursts into fire, or fire alone. */
  shape: 0 | 1 | 2 | 3;
}

/**
 * Fireball and blast keep strength 1 because the shader burns them out by age; the other three
 * have to fade to 0 here. A ring of radius 1 grows from 2 to 12 units wide.
 */
const KINDS = {
  fireball: { life: 1, size: (u) => 2 + 4.5 * Math.sqrt(u), strength: () => 1, shape: 2 },
  blast: { life: 1.2, size: (u) => 2 + 5.8 * u ** 0.4, strength: () => 1, shape: 3 },
  flash: { life: 0.28, size: (u) => 3.6 - 3 * u, strength: (u) => 0.6 * (1 - u), shape: 0 },
  glow: { life: 0.5, size: (u) => 2 + 3 * u, strength: (u) => 0.6 * (1 - u), shape: 0 },
  ring: { life: 0.7, size: (u) => 2 + 10 * u, strength: (u) => 0.9 * (1 - u), shape: 1 },
} satisfies Record<string, Kind>;

/**
 * The ring is laid out in the world's xz plane, while the other shapes are widened in view space
 * and so face the camera. Their depth alone is taken from a point half a width nearer, at most up
 * to one unit before the eye; their place on the screen stays the same. The seed comes from the
 * light's place, so its pattern holds even when the light moves to another quad.
 */
const VERTEX = /* glsl */ `
  attribute vec4 spot;    // place and width
  attribute vec4 tint;    // colour and strength
  attribute vec2 phase;   // shape, and share of its life
  varying vec2 vSpot;
  varying vec4 vTint;
  varying vec2 vPhase;
  varying vec2 vSeed;

  void main() {
    vSpot = position.xy;
    vTint = tint;
    vPhase = phase;
    vSeed = fract(spot.xz * 3.7) * 20.0;
    float isRing = step(abs(phase.x - 1.0), 0.5);
    vec2 corner = position.xy * spot.w * 0.5;
    vec4 seen = viewMatrix * vec4(spot.xyz + vec3(corner.x, 0.0, corner.y) * isRing, 1.0);
    seen.xy += corner * (1.0 - isRing);
    gl_Position = projectionMatrix * seen;
    // A ball of light has depth: the deck must not cut it in half.
    vec4 front = projectionMatrix * (seen + vec4(0.0, 0.0, min(spot.w * 0.5, -seen.z - 1.0), 0.0));
    if (isRing < 0.5) gl_Position.z = front.z / front.w * gl_Position.w;
  }
`;

/**
 * Shapes 2 and 3 run through the fire branch, the others through the few lines at the end. In the
 * middle, with puffs at 0.45, heat is 1.5 - 3.1 * age and drops below -0.12 at an age of about
 * 0.52, which leaves only smoke. At age 1 heat is negative everywhere and the cover reaches 0, so
 * nothing pops when the light is dropped. Colour is written already multiplied by cover, with a
 * slightly lower alpha, so that it also brightens what lies behind.
 */
const FRAGMENT = /* glsl */ `
  varying vec2 vSpot;
  varying vec4 vTint;
  varying vec2 vPhase;
  varying vec2 vSeed;

  ${CLOUD_NOISE}
  ${CLEAR_VIEW}

  const mat2 TURN = mat2(0.8, 0.6, -0.6, 0.8);

  /** Heaped round puffs: 1 on their tops, 0 in the creases between them. */
  float heap(vec2 at) {
    return min(1.0, 2.6 * abs(swirl(at) - 0.5));
  }

  /** How deep a point lies in its piece of rock: 0 in the cracks between them. */
  float pieces(vec2 at) {
    vec2 cell = floor(at);
    float nearest = 8.0;
    float second = 8.0;
    for (int i = 0; i < 9; i++) {
      vec2 other = cell + vec2(i % 3 - 1, i / 3 - 1);
      vec2 way = other + vec2(grain(other), grain(other + 31.7)) - at;
      float far = dot(way, way);
      second = min(second, max(nearest, far));
      nearest = min(nearest, far);
    }
    return sqrt(second) - sqrt(nearest);
  }

  void main() {
    float r = length(vSpot);
    if (r > 1.0) discard;
    if (vPhase.x > 1.5) {
      float age = vPhase.y;
      // It bulges towards the eye, and its puffs push each other about as they rise.
      vec2 at = vSpot * (0.95 + 0.3 * r * r) + vSeed - vec2(0.0, 0.3 * age);
      at += 0.34 * (vec2(swirl(at * 1.7), swirl(at * 1.7 + 19.0)) - 0.5);
      float large = heap(at * 2.1);
      float puffs = 0.64 * large + 0.36 * heap(TURN * at * 4.9);
      // The same a little higher up: what faces upwards is lighter.
      float shade = puffs - 0.64 * heap((at + vec2(0.0, 0.07)) * 2.1) - 0.36 * heap(TURN * (at + vec2(0.0, 0.07)) * 4.9);

      // Round puffs make its outline; it frays as it spreads.
      float edge = 1.06 - r - (0.3 + 0.3 * age) * (1.0 - puffs);
      float body = smoothstep(0.0, mix(0.1, 0.4, age), edge);

      // Hottest in the middle and in the creases between the puffs; it goes out from the rim inwards.
      float heat = 1.5 - 3.1 * age - r * (1.3 - 0.6 * age) + (0.45 - puffs) * (0.9 + 1.5 * age);
      vec3 fire = vTint.rgb;
      vec3 smoke = (0.07 + 0.06 * fire) * (0.75 + 0.5 * puffs + 3.4 * shade);
      vec3 color = mix(smoke, 0.6 * fire * fire, smoothstep(-0.12, 0.14, heat));
      color = mix(color, fire * (0.86 + 1.6 * shade), smoothstep(0.1, 0.45, heat));
      // Cold light turns white without a yellow in between.
      vec3 hot = vec3(1.0, 0.92, fire.b > fire.r ? 1.0 : 0.62);
      color = mix(color, mix(fire, hot, 0.6), smoothstep(0.4, 0.75, heat));
      color = mix(color, vec3(1.0, 0.98, 0.92), smoothstep(0.7, 1.0, heat));

      // At first the rock still holds together; then the fire eats its pieces from the cracks.
      if (vPhase.x < 2.5 && age < 0.2) {
        float crack = 0.08 + 2.6 * age;
        float rock = smoothstep(crack, crack + 0.12, pieces(vSpot * 3.2 + vSeed) + 0.2 * (large - 0.5));
        color = mix(color, 0.12 * fire * fire + 0.05 + 0.1 * puffs, rock * 0.92);
      }
      // Smoke thins as it cools.
      float cover = body * mix(0.85 * smoothstep(0.0, 0.7, 1.0 - age), 1.0, smoothstep(0.0, 0.4, heat));
      cover *= vTint.a * besideShip();
      gl_FragColor = vec4(color * cover, cover * 0.94);
      return;
    }
    float ball = r < 0.25 ? mix(1.0, 0.55, r / 0.25) : mix(0.55, 0.0, (r - 0.25) / 0.75);
    float line = smoothstep(0.72, 0.9, r) * smoothstep(1.0, 0.94, r);
    float cover = (vPhase.x > 0.5 ? line : ball) * vTint.a * besideShip();
    gl_FragColor = vec4(vTint.rgb * cover, cover * 0.65);
  }
`;

/**
 * The order and sizes of these attributes fix the offsets that drawBurstLights writes to: spot at
 * 0, tint at 4, phase at 8. Premultiplied alpha has to match what the fragment shader puts out.
 */
export const burstLights = new QuadPool(
  "burst lights",
  { spot: 4, tint: 4, phase: 2 },
  new ShaderMaterial({
    uniforms: clearView,
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  }),
  96,
);
burstLights.mesh.renderOrder = DRAW_ORDER.burst;

/**
 * Place and colour are copied in, so a light stays where it began even if the caller's vector
 * moves on.
 */
interface Light {
  kind: Kind;
  x: number;
  y: number;
  z: number;
  radius: number;
  color: Color;
  /**
   * Age since it was added, not the time that is left.
   */
  seconds: number;
}

/** The lights that burn; those that have gone out wait behind them. */
const lights: Light[] = [];
/**
 * Length of the burning part at the front of the list, and the index where the next light goes.
 */
let burning = 0;
/**
 * So many burst rocks burn on at full strength; more share it, so that what they have not burst still shows through.
 * The burst itself is always seen in full.
 */
const MOST_FIRES = 3;
/**
 * Worked out at the end of one draw and used in the next, since the sum of fires is known only
 * after the loop.
 */
let strength = 1;

/**
 * Takes over the record of a light that has gone out, if one waits at this index. Every field is
 * set again below, so nothing of its former life remains.
 */
export function addBurstLight(name: keyof typeof KINDS, { x, y, z }: Vector3Like, radius: number, color: number): void {
  const light = lights[burning] ?? { kind: KINDS.flash, x, y, z, radius, color: new Color(), seconds: 0 };
  lights[burning++] = light;
  light.kind = KINDS[name];
  light.x = x;
  light.y = y;
  light.z = z;
  light.radius = radius;
  light.color.set(color);
  light.seconds = 0;
}

/** Lets them burn on by so many seconds and writes them for the next draw. */
export function drawBurstLights(seconds: number): void {
  burstLights.begin();
  let left = 0;
  let fires = 0;
  for (let i = 0; i < burning; i++) {
    const light = lights[i] as Light;
    const { kind, radius, color } = light;
    light.seconds += seconds;
    // Life grows with the root of the radius: a fireball of radius 4 lasts 2 seconds, one of
    // radius 1 or less lasts 1.
    const share = light.seconds / (kind.life * Math.sqrt(Math.max(1, radius)));
    if (share >= 1) continue;
    // Swaps the light with the first one that has gone out, so no record is lost. From A, B, C
    // with A out, the list becomes B, C, A and two burn on.
    lights[i] = lights[left] as Light;
    lights[left++] = light;
    // A fireball counts less as it ages, so the shared strength changes gradually instead of
    // jumping when one ends.
    if (kind === KINDS.fireball) fires += 1 - share;
    const at = burstLights.next();
    const { numbers } = burstLights;
    numbers[at] = light.x;
    numbers[at + 1] = light.y;
    numbers[at + 2] = light.z;
    numbers[at + 3] = radius * kind.size(share);
    color.toArray(numbers, at + 4);
    // The shared strength sets in over the first quarter of life. With a strength of 0.5, a light
    // is at 1 when it begins, 0.75 at a share of 0.125 and 0.5 from 0.25 on, times its own
    // strength.
    numbers[at + 7] = kind.strength(share) * (kind === KINDS.blast ? 1 : mix(1, strength, clamp01(4 * share)));
    numbers[at + 8] = kind.shape;
    numbers[at + 9] = share;
  }
  burning = left;
  // Six fresh fireballs give 0.5. Without any, the division yields Infinity and the result is 1.
  strength = Math.min(1, MOST_FIRES / fires);
  burstLights.show();
}

/**
 * Keeps the records for reuse; the quads already written are replaced at the next draw.
 */
export function clearBurstLights(): void {
  burning = 0;
}
