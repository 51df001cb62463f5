/**
 * Debris of destroyed meteors. The pieces glow, bounce on the deck, cool down and disappear. All take one draw call.
 */
import {
  Color,
  DodecahedronGeometry,
  DynamicDrawUsage,
  Euler,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
  type Vector3Like,
} from "three";
import { jitter, random, randomBetween } from "../../core/values/random";
import { keepAlive } from "../../engine/scene/shared-resources";

const CAPACITY = 96;
/** Units per second squared. */
const GRAVITY = 12;
/** The height at which a piece hits the deck. */
const DECK = 0.14;

/**
 * `seconds` is the age and runs from 0 up to `life`. `turn` is in radians and `spin` in radians
 * per second.
 */
interface Piece {
  place: Vector3;
  speed: Vector3;
  turn: Euler;
  spin: Vector3;
  size: Vector3;
  seconds: number;
  life: number;
  hasBounced: boolean;
  stone: Color;
  heat: Color;
}

/**
 * The first `flying` entries are the pieces in the air. Those behind them have expired and wait to
 * be reused.
 */
const pieces: Piece[] = [];
let flying = 0;

const material = keepAlive(new MeshStandardMaterial({ roughness: 0.8, metalness: 0.1, flatShading: true }));
// The standard material has no glow per instance, so this passes the `heat` attribute through to
// the emitted light. The replaced chunk would only read an emissive map, which this material
// doesn't have.
material.onBeforeCompile = (shader) => {
  shader.vertexShader = shader.vertexShader
    .replace("#include <common>", "#include <common>\nattribute vec3 heat;\nvarying vec3 vHeat;")
    .replace("#include <begin_vertex>", "#include <begin_vertex>\nvHeat = heat;");
  shader.fragmentShader = shader.fragmentShader
    .replace("#include <common>", "#include <common>\nvarying vec3 vHeat;")
    .replace("#include <emissivemap_fragment>", "totalEmissiveRadiance += vHeat;");
};

const heat = new InstancedBufferAttribute(new Float32Array(CAPACITY * 3), 3).setUsage(DynamicDrawUsage);
const shape = keepAlive(new DodecahedronGeometry(1));
shape.setAttribute("heat", heat);
export const debris = new InstancedMesh(shape, material, CAPACITY);
debris.instanceColor = new InstancedBufferAttribute(new Float32Array(CAPACITY * 3), 3).setUsage(DynamicDrawUsage);
debris.instanceMatrix.setUsage(DynamicDrawUsage);
debris.name = "meteor debris";
// Three.js would cull the whole mesh by a bounding sphere that doesn't follow the moving pieces,
// and visible debris could vanish.
debris.frustumCulled = false;
debris.count = 0;

/** Adds a piece of debris. `radius` is the destroyed rock's. */
export function throwDebris(at: Vector3Like, radius: number, isOnDeck: boolean, stone: Color, glow: Color): void {
  // When all places are taken, the new piece is dropped. This also keeps drawDebris within its
  // buffers.
  if (flying === CAPACITY) return;
  // A slot gets its object on first use and keeps it. Later pieces reuse it, so every field has to
  // be set again below.
  pieces[flying] ??= {
    place: new Vector3(),
    speed: new Vector3(),
    turn: new Euler(),
    spin: new Vector3(),
    size: new Vector3(),
    seconds: 0,
    life: 0,
    hasBounced: false,
    stone: new Color(),
    heat: new Color(),
  };
  const piece = pieces[flying++] as Piece;
  const heading = random() * Math.PI * 2;
  // A rock of radius 0.8 throws its pieces at 2.5 to 7 units per second, one of twice the size
  // twice as fast.
  const speed = (randomBetween(2.5, 7) * radius) / 0.8;
  piece.place.set(at.x + jitter(0.6 * radius), at.y + 0.2, at.z + jitter(0.6 * radius));
  piece.speed.set(Math.cos(heading) * speed, (isOnDeck ? 3 : 1) + randomBetween(0, 4.5), Math.sin(heading) * speed);
  piece.turn.set(random() * 6, random() * 6, random() * 6);
  piece.spin.set(jitter(14), jitter(14), jitter(14));
  piece.size.set(randomBetween(0.1, 0.22), randomBetween(0.07, 0.16), randomBetween(0.1, 0.22)).multiplyScalar(radius);
  piece.seconds = 0;
  piece.life = randomBetween(1.3, 1.8);
  piece.hasBounced = false;
  // The colours are copied because one explosion passes the same two objects for all its pieces.
  piece.stone.copy(stone);
  piece.heat.copy(glow);
}

const NOTHING = new Matrix4().makeScale(0, 0, 0);
const matrix = new Matrix4();
const quaternion = new Quaternion();
const scale = new Vector3();

/** Moves all pieces by this many seconds and updates them for the next frame. */
export function drawDebris(seconds: number): void {
  // Counts the pieces that live on, and is also the next place in the buffers. It never exceeds
  // `i`, so no piece is skipped or moved twice.
  let left = 0;
  for (let i = 0; i < flying; i++) {
    const piece = pieces[i] as Piece;
    piece.seconds += seconds;
    const share = piece.seconds / piece.life;
    if (share >= 1) continue;
    // Swapping closes the gaps without losing an object. If B of A, B, C has expired, C moves to
    // place 1 and B to place 2, where the next throw reuses it. Merely overwriting would leave C
    // in two places, and a new piece would then change a living one.
    pieces[i] = pieces[left] as Piece;
    pieces[left] = piece;
    fly(piece, seconds);
    // It shrinks during the last 30 % of its life.
    scale.copy(piece.size).multiplyScalar(Math.min(1, (1 - share) / 0.3));
    matrix.compose(piece.place, quaternion.setFromEuler(piece.turn), scale);
    matrix.toArray(debris.instanceMatrix.array, left * 16);
    piece.stone.toArray((debris.instanceColor as InstancedBufferAttribute).array, left * 3);
    // The glow starts at 1.6 times the heat colour, is down to 0.4 after a third of the life and
    // ends at two thirds, so the piece is cold before it shrinks.
    const glow = 1.6 * Math.max(0, 1 - 1.5 * share) ** 2;
    heat.setXYZ(left, piece.heat.r * glow, piece.heat.g * glow, piece.heat.b * glow);
    left++;
  }
  flying = left;
  // The count is raised after `flying` was set, so this one instance of size zero is drawn but
  // never treated as a piece.
  if (left === 0) NOTHING.toArray(debris.instanceMatrix.array, left++); // see instance-batch.ts
  debris.count = left;
  debris.instanceMatrix.needsUpdate = heat.needsUpdate = true;
  (debris.instanceColor as InstancedBufferAttribute).needsUpdate = true;
}

function fly(piece: Piece, seconds: number): void {
  const { place, speed, turn, spin } = piece;
  speed.y -= GRAVITY * seconds;
  place.addScaledVector(speed, seconds);
  // Only a falling piece bounces. One that hits at 5 units per second goes up again at 1.9 the
  // first time, but only at 0.75 on later hits.
  if (place.y < DECK && speed.y < 0) {
    place.y = DECK;
    speed.y *= piece.hasBounced ? -0.15 : -0.38;
    speed.x *= 0.55;
    speed.z *= 0.55;
    spin.multiplyScalar(0.5);
    piece.hasBounced = true;
  }
  turn.set(turn.x + spin.x * seconds, turn.y + spin.y * seconds, turn.z + spin.z * seconds);
}

/**
 * The objects stay for reuse, and the mesh itself changes with the next drawDebris.
 */
export function clearDebris(): void {
  flying = 0;
}
