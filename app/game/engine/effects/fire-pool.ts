/**
 * A pool of burning particles: meteors' fire, smoke and sparks, and ships' exhaust. It is one draw call. A particle is
 * written once, when it is emitted; the vertex shader then moves, resizes and fades it by its age. A full pool overwrites
 * its oldest particles.
 */
import {
  BufferGeometry,
  DynamicDrawUsage,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  type IUniform,
  Points,
  ShaderMaterial,
} from "three";
import { ops } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { keepAlive } from "../scene/shared-resources";
import { SHIP_FADE } from "./ship-fade";

/** A colour gradient: three RGB colours as nine numbers from 0 to 1. */
export type Ramp = Float32Array;

interface FireType {
  /** The maximum number of particles, normally and in cinematic quality. */
  capacity: readonly [normal: number, cinematic: number];
  /** Upward acceleration in units per second squared. */
  lift: number;
  /** The share of its speed that a particle loses, per second. */
  drag: number;
  /** Its size at birth, and how much that changes until its end, as factors. */
  growth: readonly [start: number, change: number];
  /** How much a particle covers what is behind it, 0 to 1. */
  body: number;
  /** Its brightness. */
  light: number;
}

/** The vertex attributes of a particle and their sizes. */
const LAYOUT = { birth: 4, flight: 4, size: 1, young: 3, ripe: 3, old: 3 } as const;
const STRIDE = 18;
/** The shader's time restarts after this many seconds, because 32-bit floats would lose precision. */
const EPOCH = 600;

const VERTEX = /* glsl */ `
  attribute vec4 birth;   // position, and time of birth in seconds
  attribute vec4 flight;  // velocity in units per second, and lifetime in seconds
  attribute float size;
  attribute vec3 young;
  attribute vec3 ripe;
  attribute vec3 old;
  uniform float time;
  uniform float halfHeight;  // of the canvas, in pixels
  uniform float lift;
  uniform float drag;
  uniform vec2 growth;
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
    float pixelsPerUnit = projectionMatrix[1][1] * halfHeight / max(-seen.z, 0.1);
    gl_PointSize = size * pixelsPerUnit * (growth.x + growth.y * age);
    vTint.rgb = age < 0.4 ? mix(young, ripe, age / 0.4) : mix(ripe, old, (age - 0.4) / 0.6);
    vTint.a = (1.0 - age) * (1.0 - age) * min(1.0, age / 0.03);
  }
`;

const FRAGMENT = /* glsl */ `
  uniform float body;
  uniform float light;
  uniform float dimming;
  varying vec4 vTint;

  ${SHIP_FADE}

  void main() {
    // No tone mapping here: it would bleach the colour where many particles overlap.
    float near = clamp(1.0 - length(gl_PointCoord - 0.5) * 2.0, 0.0, 1.0);
    float cover = vTint.a * near * near * (3.0 - 2.0 * near) * besideShip() * dimming;
    gl_FragColor = vec4(vTint.rgb * cover * light, cover * body);
  }
`;

export class FirePool {
  private readonly points: Points;
  private readonly numbers: Float32Array;
  private readonly buffer: InterleavedBuffer;
  private readonly time = { value: 0 };
  private readonly halfHeight = { value: 300 };
  private capacity: number;
  private written = 0;

  /** `uniforms` are those of `ship-fade.ts`, and `dimming` as a factor of the brightness. */
  constructor(
    name: string,
    private readonly type: FireType,
    uniforms: Record<"ownShip" | "bossShip" | "dimming", IUniform>,
  ) {
    const { lift, drag, growth, body, light } = type;
    this.capacity = type.capacity[0];
    this.numbers = new Float32Array(type.capacity[1] * STRIDE);
    this.clear();
    this.buffer = new InterleavedBuffer(this.numbers, STRIDE).setUsage(DynamicDrawUsage);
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
        ...uniforms,
        time: this.time,
        halfHeight: this.halfHeight,
        lift: { value: lift },
        drag: { value: drag },
        growth: { value: growth },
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
    this.points.name = name;
    this.points.frustumCulled = false;
    this.points.matrixAutoUpdate = false;
    this.points.renderOrder = DRAW_ORDER.fire;
  }

  addToScene(): void {
    this.capacity = this.type.capacity[ops.getGraphicsQuality() === "cinematic" ? 1 : 0];
    stage.scene.add(this.points);
  }

  /** Adds a particle. Positions are in units, velocities in units per second, `life` is in seconds. */
  emit(x: number, y: number, z: number, vx: number, vy: number, vz: number, life: number, size: number, ramp: Ramp) {
    const { numbers } = this;
    const at = (this.written++ % this.capacity) * STRIDE;
    numbers[at] = x;
    numbers[at + 1] = y;
    numbers[at + 2] = z;
    numbers[at + 3] = this.time.value;
    numbers[at + 4] = vx;
    numbers[at + 5] = vy;
    numbers[at + 6] = vz;
    numbers[at + 7] = life;
    numbers[at + 8] = size;
    numbers.set(ramp, at + 9);
  }

  /** Advances all particles by this many seconds, and uploads the new ones. */
  advance(seconds: number): void {
    this.time.value += seconds;
    if (this.time.value > EPOCH) {
      for (let at = 3; at < this.numbers.length; at += STRIDE) (this.numbers[at] as number) -= this.time.value;
      this.time.value = 0;
    }
    this.halfHeight.value = stage.canvas.height / 2;
    this.buffer.needsUpdate = true;
  }

  countLive(): number {
    let live = 0;
    for (let at = 0; at < this.numbers.length; at += STRIDE) {
      if ((this.numbers[at + 3] as number) + (this.numbers[at + 7] as number) > this.time.value) live++;
    }
    return live;
  }

  clear(): void {
    // A birth long ago means that they are dead.
    for (let at = 3; at < this.numbers.length; at += STRIDE) this.numbers[at] = -1e3;
  }
}
