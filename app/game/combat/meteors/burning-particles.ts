/**
 * Fire, smoke and sparks of all meteors: three pools, one draw each. A full pool writes over its oldest particle. The
 * graphics card works out where each one is from what was written at its birth.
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
import { CLEAR_VIEW, clearView } from "../../engine/effects/clear-view";
import { keepAlive } from "../../engine/scene/shared-marks";
import type { Ramp } from "./burning-colours";

/** Numbers per particle, laid out as the shader reads them. */
const LAYOUT = { birth: 4, flight: 4, size: 1, young: 3, ripe: 3, old: 3 } as const;
const STRIDE = 18;

/** Seconds, and the height in pixels of what is one unit high at distance 1. */
const time = { value: 0 };
const viewScale = { value: 600 };

const VERTEX = /* glsl */ `
  attribute vec4 birth;   // place and second of birth
  attribute vec4 flight;  // speed in units per second, and seconds to live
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
  uniform float body;     // share of what is behind it that it hides
  uniform float light;
  varying vec4 vTint;

  ${CLEAR_VIEW}

  void main() {
    float near = clamp(1.0 - length(gl_PointCoord - 0.5) * 2.0, 0.0, 1.0);
    float cover = vTint.a * near * near * (3.0 - 2.0 * near) * besideShip();
    gl_FragColor = vec4(vTint.rgb * cover * light, cover * body);
  }
`;

interface Nature {
  /** Most particles, as a rule and in cinematic quality. */
  capacity: readonly [usual: number, cinematic: number];
  lift: number;
  drag: number;
  /** Share of what is behind it that it hides, and how bright it is. */
  body: number;
  light: number;
}

class BurningPool {
  readonly points: Points;
  private readonly numbers: Float32Array;
  private readonly buffer: InterleavedBuffer;
  private capacity: number;
  private written = 0;
  private shown = 0;
  private lastEnd = 0;
  /** Drawn once while all are dead, the pool has its shader ready before the first fire. */
  private drawn = false;
  private readonly uploadRange = { start: 0, count: 0 };

  constructor(
    name: string,
    private readonly nature: Nature,
  ) {
    const { capacity, lift, drag, body, light } = nature;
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
    // The renderer counts the points by this one.
    geometry.setAttribute("position", geometry.getAttribute("birth"));
    const material = new ShaderMaterial({
      uniforms: {
        time,
        viewScale,
        ...clearView,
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
      this.drawn = true;
    };
  }

  /** Settles for the life of the page how many there may be. */
  open(isCinematic: boolean): void {
    this.capacity = this.nature.capacity[isCinematic ? 1 : 0];
    this.points.geometry.setDrawRange(0, this.capacity);
  }

  /** Seconds, units, and units per second. */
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

  /** Hands what is new to the next draw. */
  show(): void {
    this.points.visible = this.isLive || !this.drawn;
    const fresh = this.written - this.shown;
    if (fresh === 0) return;
    const { capacity } = this;
    const from = this.shown % capacity;
    const isInOnePiece = from + fresh <= capacity;
    this.uploadRange.start = isInOnePiece ? from * STRIDE : 0;
    this.uploadRange.count = (isInOnePiece ? fresh : capacity) * STRIDE;
    this.buffer.updateRanges.length = 0;
    this.buffer.updateRanges.push(this.uploadRange);
    this.buffer.needsUpdate = true;
    this.shown = this.written;
  }

  clear(): void {
    // Born long ago and dead at once.
    for (let at = 0; at < this.numbers.length; at += STRIDE) this.numbers[at + 3] = -1e3;
    this.lastEnd = 0;
    this.shown = this.written - this.capacity;
  }
}

export const fire = new BurningPool("fire", { capacity: [950, 1400], lift: 1.2, drag: 1.5, body: 0.35, light: 0.4 });
export const smoke = new BurningPool("smoke", { capacity: [450, 700], lift: 0.6, drag: 1.2, body: 0.6, light: 0.5 });
export const sparks = new BurningPool("sparks", { capacity: [360, 500], lift: -9, drag: 0.4, body: 0.2, light: 1 });
/** Smoke lies under fire. */
const pools = [smoke, fire, sparks];

export const liveBurning = () => pools.reduce((sum, pool) => sum + pool.countLive(), 0);

/** Puts the pools into the scene. */
export function openBurningPools(): void {
  for (const pool of pools) {
    pool.open(ops.getGraphicsQuality() === "cinematic");
    stage.scene.add(pool.points);
  }
}

/** Lets all particles live on by so many seconds, and shows the new ones. */
export function burnOn(seconds: number): void {
  const isLive = pools.some((pool) => pool.isLive);
  // The clock starts afresh when it can, so that its fractions stay exact.
  if (!isLive && time.value > 60) {
    time.value = 0;
    for (const pool of pools) pool.clear();
  }
  time.value += seconds;
  const { camera, canvas } = stage;
  viewScale.value = canvas.height / (2 * Math.tan(MathUtils.degToRad(camera.fov / 2)));
  for (const pool of pools) pool.show();
}

export function clearBurning(): void {
  for (const pool of pools) pool.clear();
}
