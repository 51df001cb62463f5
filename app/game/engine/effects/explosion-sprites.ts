/** Explosion sprites for meteors and ships: fireballs, flashes and shock rings, all in one draw call. */
import { Color, DoubleSide, ShaderMaterial, type Vector3Like } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { clamp01, lerp } from "../../core/values/math";
import { meteorLight } from "../scene/lights";
import { CLOUD_NOISE, cloudUniforms } from "./cloud-noise";
import { InstanceBatch } from "./instance-batch";
import { SHIP_FADE, shipFadeUniforms } from "./ship-fade";

/** `age` goes from 0 at the start of a sprite's life to 1 at its end. */
interface Kind {
  /** Seconds; sprites with a radius over 1 live longer. */
  life: number;
  /**
   * Full width in multiples of the sprite's radius. A fireball starts at 2, just as wide as a body
   * of that radius, and ends at 6.5.
   */
  size(age: number): number;
  /**
   * Opacity factor from 0 to 1. Kinds whose strength stays at 1 are faded by the shader, which
   * works from their age.
   */
  strength(age: number): number;
  /** What the shader draws: 0 a soft glow, 1 a ring on the deck, 2 a rock breaking up in fire, 3 fire alone. */
  shape: 0 | 1 | 2 | 3;
}

/**
 * The flash shrinks from 3.6 to 0.6 radii while the others grow. The blast grows fastest at first:
 * at age 0.1 it is already about 4.3 radii wide. Flash, glow and ring reach strength 0 exactly at
 * age 1, so they don't vanish with a jump.
 */
const KINDS = {
  fireball: { life: 1, size: (u) => 2 + 4.5 * Math.sqrt(u), strength: () => 1, shape: 2 },
  blast: { life: 1.2, size: (u) => 2 + 5.8 * u ** 0.4, strength: () => 1, shape: 3 },
  flash: { life: 0.28, size: (u) => 3.6 - 3 * u, strength: (u) => 0.45 * (1 - u), shape: 0 },
  glow: { life: 0.5, size: (u) => 2 + 3 * u, strength: (u) => 0.4 * (1 - u), shape: 0 },
  ring: { life: 0.6, size: (u) => 2 + 6 * u, strength: (u) => 0.4 * (1 - u) ** 2, shape: 1 },
} satisfies Record<string, Kind>;

/**
 * Rings are laid flat in world space, while the other shapes get their corners in view space and
 * so face the camera. For those only the depth is replaced, scaled by `w` to survive the
 * perspective division, so they don't shift on screen. The seed comes from the position, which
 * never changes, so the noise pattern of a sprite stays the same during its life.
 */
const VERTEX = /* glsl */ `
  attribute vec4 spot;    // position and width
  attribute vec4 tint;    // colour and strength
  attribute vec2 phase;   // shape, and age from 0 to 1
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
    // Moved toward the camera, so that the deck doesn't cut the sprite in half.
    vec4 front = projectionMatrix * (seen + vec4(0.0, 0.0, min(spot.w * 0.5, -seen.z - 1.0), 0.0));
    if (isRing < 0.5) gl_Position.z = front.z / front.w * gl_Position.w;
  }
`;

/**
 * Shapes 2 and 3 are built from noise, shapes 0 and 1 from the distance to the centre. `heat`
 * picks the colour: in the centre, with `puffs` at 0.45, it is 1.5 - 4.2 * age, which is white
 * until age 0.12 and pure smoke from about 0.39. The colour is already multiplied by `cover`, and
 * alpha is slightly lower than that, so some of the background shines through and the sprites look
 * like light.
 */
const FRAGMENT = /* glsl */ `
  varying vec2 vSpot;
  varying vec4 vTint;
  varying vec2 vPhase;
  varying vec2 vSeed;
  uniform float meteorLight;

  ${CLOUD_NOISE}
  ${SHIP_FADE}

  const mat2 TURN = mat2(0.8, 0.6, -0.6, 0.8);

  /** Noise that looks like round puffs: 1 in their middle, 0 between them. */
  float heap(vec2 at) {
    return min(1.0, 2.6 * abs(swirl(at) - 0.5));
  }

  /** Splits the rock into pieces: 0 in the cracks, more towards the middle of a piece. */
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
      // Bulges toward the camera. The second line distorts the puffs while they rise.
      vec2 at = vSpot * (0.95 + 0.3 * r * r) + vSeed - vec2(0.0, 0.3 * age);
      at += 0.34 * (vec2(swirl(at * 1.7), swirl(at * 1.7 + 19.0)) - 0.5);
      float large = heap(at * 2.1);
      float puffs = 0.64 * large + 0.36 * heap(TURN * at * 4.9);
      // Compared with the noise slightly higher up, this lights the puffs from above.
      float shade = puffs - 0.64 * heap((at + vec2(0.0, 0.07)) * 2.1) - 0.36 * heap(TURN * (at + vec2(0.0, 0.07)) * 4.9);

      // The puffs form the outline, which becomes ragged with age.
      float edge = 1.06 - r - (0.3 + 0.3 * age) * (1.0 - puffs);
      float body = smoothstep(0.0, mix(0.1, 0.4, age), edge);

      // Hottest in the middle and between the puffs. It cools from the edge inwards.
      float heat = 1.5 - 4.2 * age - r * (1.3 - 0.6 * age) + (0.45 - puffs) * (0.9 + 1.5 * age);
      vec3 fire = vTint.rgb;
      vec3 smoke = (0.07 + 0.06 * fire) * (0.75 + 0.5 * puffs + 3.4 * shade);
      vec3 color = mix(smoke, 0.6 * fire * fire, smoothstep(-0.12, 0.14, heat));
      color = mix(color, fire * (0.86 + 1.6 * shade), smoothstep(0.1, 0.45, heat));
      // Blue fire turns white directly, all other colours through yellow.
      vec3 hot = vec3(1.0, 0.92, fire.b > fire.r ? 1.0 : 0.62);
      color = mix(color, mix(fire, hot, 0.6), smoothstep(0.4, 0.75, heat));
      color = mix(color, vec3(1.0, 0.98, 0.92), smoothstep(0.7, 1.0, heat));

      // At first the rock is still visible. Its pieces burn away, starting at the cracks.
      if (vPhase.x < 2.5 && age < 0.2) {
        float crack = 0.08 + 2.6 * age;
        float rock = smoothstep(crack, crack + 0.12, pieces(vSpot * 3.2 + vSeed) + 0.2 * (large - 0.5));
        color = mix(color, 0.12 * fire * fire + 0.05 + 0.1 * puffs, rock * 0.92);
      }
      // Darker than meteors that are still falling, because it is no longer dangerous.
      if (vPhase.x < 2.5) color *= 0.74 * meteorLight;
      // Smoke becomes more transparent with age.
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
 * Each sprite takes ten numbers in the order spot, tint, phase, and `updateExplosionSprites`
 * writes them at fixed offsets, so both must change together. Premultiplied alpha matches the
 * shader's output, and both sides are drawn because a quad laid flat as a ring may turn its back
 * to the camera.
 */
export const explosionSprites = new InstanceBatch(
  "burst lights",
  { spot: 4, tint: 4, phase: 2 },
  new ShaderMaterial({
    uniforms: { meteorLight, ...cloudUniforms, ...shipFadeUniforms },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  }),
  96,
);
explosionSprites.mesh.renderOrder = DRAW_ORDER.burst;

interface ExplosionSprite {
  kind: Kind;
  x: number;
  y: number;
  z: number;
  radius: number;
  color: Color;
  seconds: number;
}

/** The first `liveCount` sprites are live; the rest are kept for reuse. */
const sprites: ExplosionSprite[] = [];
/**
 * Also the index where the next new sprite goes.
 */
let liveCount = 0;
/**
 * Up to this many fireballs are drawn at full strength. With more, all of them fade a little, or they would hide the
 * meteors behind them. The first moment of each explosion is always drawn in full.
 */
const MAX_FULL_FIREBALLS = 2;
/**
 * Worked out at the end of each update and used in the next one, because the total is known only
 * after all sprites have been visited.
 */
let fireballStrength = 1;

/**
 * Starts a sprite at a fixed place. The coordinates are copied, so the caller may go on using its
 * vector.
 */
export function addExplosionSprite(
  name: keyof typeof KINDS,
  { x, y, z }: Vector3Like,
  radius: number,
  color: number,
): void {
  // Takes the first record behind the live ones if there is one. A new record's values are only
  // placeholders, as everything is set below; its `Color` is created once and then reused.
  const sprite = sprites[liveCount] ?? { kind: KINDS.flash, x, y, z, radius, color: new Color(), seconds: 0 };
  sprites[liveCount++] = sprite;
  sprite.kind = KINDS[name];
  sprite.x = x;
  sprite.y = y;
  sprite.z = z;
  sprite.radius = radius;
  sprite.color.set(color);
  sprite.seconds = 0;
}

/** Advances all sprites by some seconds and writes them for the next frame. */
export function updateExplosionSprites(seconds: number): void {
  let kept = 0;
  let fireballs = 0;
  for (let i = 0; i < liveCount; i++) {
    const sprite = sprites[i] as ExplosionSprite;
    const { kind, radius, color } = sprite;
    sprite.seconds += seconds;
    // Life grows with the square root of the radius: a fireball of radius 4 lasts 2 seconds. Below
    // radius 1 the kind's own life applies unchanged.
    const age = sprite.seconds / (kind.life * Math.sqrt(Math.max(1, radius)));
    if (age >= 1) continue;
    // Swaps instead of overwriting, so that ended records move behind the live ones and no record
    // appears twice. If the first of two has ended, the second moves to index 0 and the ended one
    // to index 1, ready for reuse.
    sprites[i] = sprites[kept] as ExplosionSprite;
    sprites[kept++] = sprite;
    // Each fireball counts by the life it has left, so the total sinks gradually and the others
    // don't brighten suddenly when one ends.
    if (kind === KINDS.fireball) fireballs += 1 - age;
    const at = explosionSprites.next();
    const { numbers } = explosionSprites;
    numbers[at] = sprite.x;
    numbers[at + 1] = sprite.y;
    numbers[at + 2] = sprite.z;
    numbers[at + 3] = radius * kind.size(age);
    color.toArray(numbers, at + 4);
    // Fades from full strength at age 0 to the shared strength at age 0.25. With a shared strength
    // of 0.5, a sprite aged 0.1 is at 0.8. This applies to every kind except the blast.
    numbers[at + 7] = kind.strength(age) * (kind === KINDS.blast ? 1 : lerp(1, fireballStrength, clamp01(4 * age)));
    numbers[at + 8] = kind.shape;
    numbers[at + 9] = age;
  }
  liveCount = kept;
  // Four fresh fireballs give 2 / 4 = 0.5. Without fireballs the division gives Infinity, which
  // the minimum turns into 1.
  fireballStrength = Math.min(1, MAX_FULL_FIREBALLS / fireballs);
  explosionSprites.upload();
}

/**
 * Only resets the count and keeps the records for reuse. The batch itself isn't touched until the
 * next update.
 */
export function clearExplosionSprites(): void {
  liveCount = 0;
}
