/**
 * The particles of all burning meteors: fire, smoke and sparks, with one pool and one draw call each. A full pool
 * overwrites its oldest particles. The vertex shader computes each particle's position from its initial state.
 */
import {
  BufferGeometry,
  DynamicDrawUsage,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  MathUtils,
  Points,
  ShaderMaterial,
} from "three";
import { ops } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { SHIP_FADE, shipFadeUniforms } from "../../engine/effects/ship-fade";
import { meteorLight } from "../../engine/scene/lights";
import { keepAlive } from "../../engine/scene/shared-resources";
import type { Ramp } from "./burning-colours";

/** The vertex attributes of a particle and their sizes. */
const LAYOUT = { birth: 4, flight: 4, size: 1, young: 3, ripe: 3, old: 3 } as const;
const STRIDE = 18;

/** In seconds. */
const time = { value: 0 };
/** The height in pixels of an object that is one unit high and one unit away. */
const viewScale = { value: 600 };

const VERTEX = /* glsl */ `
  attribute vec4 birth;   // position, and time of birth in seconds
  attribute vec4 flight;  // velocity in units per second, and lifetime in seconds
  attribute float size;
  attribute vec3 young;
  attribute vec3 ripe;
  attribute vec3 old;
  uniform float time;
  uniform float viewScale;
  uniform float lift;     // units per second squared, upwards
  uniform float drag;     // per second
  varying vec4 vTint;

  void main() {
    float seconds = time - birth.w;
    float age = seconds / flight.w;
    if (age >= 1.0) {
      gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
      gl_PointSize = 0.0;
      return;
    }
    vec3 drift = vec3(0.0, lift / drag, 0.0);
    vec3 place = birth.xyz + drift * seconds + (flight.xyz - drift) * (1.0 - exp(-drag * seconds)) / drag;
    vec4 seen = viewMatrix * vec4(place, 1.0);
    gl_Position = projectionMatrix * seen;
    gl_PointSize = size * viewScale / max(-seen.z, 0.1) * (0.6 + 0.8 * age);
    vTint.rgb = age < 0.4 ? mix(young, ripe, age / 0.4) : mix(ripe, old, (age - 0.4) / 0.6);
    vTint.a = (1.0 - age) * (1.0 - age) * min(1.0, age / 0.03);
  }
`;

const FRAGMENT = /* glsl */ `
  uniform float body;     // 0: additive blending; 1: normal blending
  uniform float light;
  uniform float meteorLight;
  varying vec4 vTint;

  ${SHIP_FADE}

  void main() {
    float near = clamp(1.0 - length(gl_PointCoord - 0.5) * 2.0, 0.0, 1.0);
    float cover = vTint.a * near * near * (3.0 - 2.0 * near) * besideShip() * meteorLight;
    gl_FragColor = vec4(vTint.rgb * cover * light, cover * body);
  }
`;

interface ParticleType {
  /** The maximum number of particles, normally and in cinematic quality. */
  capacity: readonly [normal: number, cinematic: number];
  /** Upward acceleration in units per second squared. */
  lift: number;
  drag: number;
  /** How much a particle covers what is behind it, 0 to 1. */
  body: number;
  /** Its brightness. */
  light: number;
}

class BurningPool {
  readonly points: Points;
  private readonly numbers: Float32Array;
  private readonly buffer: InterleavedBuffer;
  private capacity: number;
  private written = 0;
  /** How many of them the graphics card has, and how many it will have after the next drawn frame. */
  private uploaded = 0;
  private requested = 0;
  /** When the last live particle ends. */
  private lastEnd = 0;
  private readonly uploadRange = { start: 0, count: 0 };

  constructor(
    name: string,
    private readonly type: ParticleType,
  ) {
    const { capacity, lift, drag, body, light } = type;
    this.capacity = capacity[0];
    this.numbers = new Float32Array(capacity[1] * STRIDE);
    this.buffer = new InterleavedBuffer(this.numbers, STRIDE).setUsage(DynamicDrawUsage);
    this.clear();
    const geometry = keepAlive(new BufferGeometry());
    let offset = 0;
    for (const [attribute, size] of Object.entries(LAYOUT)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    // three.js takes the number of points from this attribute.
    geometry.setAttribute("position", geometry.getAttribute("birth"));
    const material = new ShaderMaterial({
      uniforms: {
        time,
        viewScale,
        meteorLight,
        ...shipFadeUniforms,
        lift: { value: lift },
        drag: { value: drag },
        body: { value: body },
        light: { value: light },
      },
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      transparent: true,
      depthWrite: false,
      premultipliedAlpha: true,
    });
    this.points = new Points(geometry, keepAlive(material));
    this.points.name = `meteor ${name}`;
    this.points.frustumCulled = false;
    this.points.matrixAutoUpdate = false;
    this.points.renderOrder = DRAW_ORDER.fire;
    this.points.onAfterRender = () => {
      this.uploaded = this.requested;
    };
  }

  /** Sets the pool's size. Called once, when the scene is ready. */
  setQuality(isCinematic: boolean): void {
    this.capacity = this.type.capacity[isCinematic ? 1 : 0];
  }

  /** Adds a particle. Positions are in units, velocities in units per second, `life` is in seconds. */
  emit(x: number, y: number, z: number, vx: number, vy: number, vz: number, life: number, size: number, ramp: Ramp) {
    const { numbers } = this;
    const at = (this.written++ % this.capacity) * STRIDE;
    numbers[at] = x;
    numbers[at + 1] = y;
    numbers[at + 2] = z;
    numbers[at + 3] = time.value;
    numbers[at + 4] = vx;
    numbers[at + 5] = vy;
    numbers[at + 6] = vz;
    numbers[at + 7] = life;
    numbers[at + 8] = size;
    numbers.set(ramp, at + 9);
    this.lastEnd = Math.max(this.lastEnd, time.value + life);
  }

  get isLive(): boolean {
    return this.lastEnd > time.value;
  }

  countLive(): number {
    let live = 0;
    for (let at = 0; at < this.numbers.length; at += STRIDE) {
      if ((this.numbers[at + 3] as number) + (this.numbers[at + 7] as number) > time.value) live++;
    }
    return live;
  }

  /** Uploads the new particles with the next drawn frame. Phones don't draw every frame. */
  upload(): void {
    this.points.geometry.setDrawRange(0, this.isLive ? this.capacity : 1); // see instance-batch.ts
    const fresh = this.written - this.uploaded;
    if (fresh === 0) return;
    const { capacity } = this;
    const from = this.uploaded % capacity;
    const isContiguous = from + fresh <= capacity;
    this.uploadRange.start = isContiguous ? from * STRIDE : 0;
    this.uploadRange.count = (isContiguous ? fresh : capacity) * STRIDE;
    this.buffer.updateRanges.length = 0;
    this.buffer.updateRanges.push(this.uploadRange);
    this.buffer.needsUpdate = true;
    this.requested = this.written;
  }

  clear(): void {
    // A birth long ago means that they are dead.
    for (let at = 0; at < this.numbers.length; at += STRIDE) this.numbers[at + 3] = -1e3;
    this.lastEnd = 0;
    // The next upload sends the whole pool.
    this.written = this.capacity;
    this.uploaded = this.requested = 0;
  }
}

export const fire = new BurningPool("fire", { capacity: [950, 1400], lift: 1.2, drag: 1.5, body: 0.35, light: 0.4 });
export const smoke = new BurningPool("smoke", { capacity: [450, 700], lift: 0.6, drag: 1.2, body: 0.6, light: 0.5 });
export const sparks = new BurningPool("sparks", { capacity: [360, 500], lift: -9, drag: 0.4, body: 0.2, light: 1 });
/** In drawing order: fire covers smoke. */
const pools = [smoke, fire, sparks];

export const countBurningParticles = () => pools.reduce((sum, pool) => sum + pool.countLive(), 0);

/** Adds the pools to the scene. */
export function addParticlePools(): void {
  for (const pool of pools) {
    pool.setQuality(ops.getGraphicsQuality() === "cinematic");
    stage.scene.add(pool.points);
  }
}

/** Advances all particles by this many seconds, and uploads the new ones. */
export function updateBurningParticles(seconds: number): void {
  const isLive = pools.some((pool) => pool.isLive);
  // Resets the clock whenever no particles are left, because a large number would lose precision in the shader.
  if (!isLive && time.value > 60) {
    time.value = 0;
    for (const pool of pools) pool.clear();
  }
  time.value += seconds;
  const { camera, canvas } = stage;
  viewScale.value = canvas.height / (2 * Math.tan(MathUtils.degToRad(camera.fov / 2)));
  for (const pool of pools) pool.upload();
}

export function clearBurningParticles(): void {
  for (const pool of pools) pool.clear();
}
