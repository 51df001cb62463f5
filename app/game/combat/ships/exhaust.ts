/**
 * The exhaust particles of all ships in one draw call. Each puff is written to the buffer once, when it is emitted; the
 * vertex shader then moves, shrinks and fades it by its age.
 */
import {
  AdditiveBlending,
  BufferGeometry,
  type Color,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  Points,
  ShaderMaterial,
  Vector2,
  type Vector3,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";

/** Floats per puff: position, velocity, time of birth, lifetime, size, colour. */
const STRIDE = 12;
/** The shader's time restarts after this many seconds, because 32-bit floats would lose precision. */
const EPOCH = 600;

const vertexShader = /* glsl */ `
  attribute vec3 velocity;
  attribute vec3 span; // birth, life, size
  attribute vec3 tint;
  uniform float time;
  uniform float halfHeight;
  varying vec4 vColor;
  const vec3 ASH = vec3(0.039, 0.059, 0.102);
  void main() {
    float seconds = time - span.x;
    float age = seconds / span.y;
    if (age >= 1.0 || age < 0.0) {
      gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
      gl_PointSize = 0.0;
      return;
    }
    // Drag: speed decays by exp(-2.2 t).
    vec3 place = position + velocity * (1.0 - exp(-2.2 * seconds)) / 2.2;
    vec4 seen = viewMatrix * vec4(place, 1.0);
    gl_Position = projectionMatrix * seen;
    float pixelsPerUnit = projectionMatrix[1][1] * halfHeight / max(-seen.z, 0.1);
    gl_PointSize = span.z * pixelsPerUnit * (1.0 - 0.5 * age);
    vColor = vec4(mix(tint, ASH, age), (1.0 - age) * (1.0 - age) * min(1.0, age / 0.05));
  }`;

const fragmentShader = /* glsl */ `
  varying vec4 vColor;
  void main() {
    // No tone mapping here: it would bleach the colour where many puffs overlap.
    float t = clamp(1.0 - 2.0 * distance(gl_PointCoord, vec2(0.5)), 0.0, 1.0);
    gl_FragColor = vec4(vColor.rgb, vColor.a * t * t * (3.0 - 2.0 * t));
  }`;

export class Exhaust {
  readonly points: Points<BufferGeometry, ShaderMaterial>;
  private readonly data: InterleavedBuffer;
  private written = 0;
  private time = 0;

  constructor(readonly capacity: number) {
    this.data = new InterleavedBuffer(new Float32Array(capacity * STRIDE), STRIDE);
    // Empty slots hold a puff that has already expired.
    for (let slot = 0; slot < capacity; slot++) this.data.array.set([-2, 1], slot * STRIDE + 6);
    const geometry = new BufferGeometry();
    ["position", "velocity", "span", "tint"].forEach((name, i) => {
      geometry.setAttribute(name, new InterleavedBufferAttribute(this.data, 3, i * 3));
    });
    const material = new ShaderMaterial({
      uniforms: { time: { value: 0 }, halfHeight: { value: 300 } },
      vertexShader,
      fragmentShader,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    this.points = new Points(geometry, material);
    this.points.name = "shipExhaust";
    this.points.frustumCulled = false;
    this.points.renderOrder = DRAW_ORDER.fire;
    const drawn = new Vector2();
    this.points.onBeforeRender = (renderer) => {
      const height = renderer.getRenderTarget()?.height ?? renderer.getDrawingBufferSize(drawn).y;
      (material.uniforms.halfHeight as { value: number }).value = height / 2;
      material.uniformsNeedUpdate = true;
    };
  }

  /** Emits a puff in world space, replacing the oldest. `life` is in seconds, `velocity` in units per second. */
  emit(place: Vector3, velocity: Vector3, life: number, size: number, color: Color): void {
    const start = (this.written++ % this.capacity) * STRIDE;
    const { array } = this.data;
    place.toArray(array, start);
    velocity.toArray(array, start + 3);
    array[start + 6] = this.time;
    array[start + 7] = life;
    array[start + 8] = size;
    color.toArray(array, start + 9);
    this.data.addUpdateRange(start, STRIDE);
    this.data.needsUpdate = true;
  }

  advance(seconds: number): void {
    if (!this.points.parent) stage.scene?.add(this.points);
    this.time += seconds;
    if (this.time > EPOCH) this.startEpoch();
    (this.points.material.uniforms.time as { value: number }).value = this.time;
  }

  private startEpoch(): void {
    const { array } = this.data;
    for (let birth = 6; birth < array.length; birth += STRIDE) array[birth] = (array[birth] as number) - this.time;
    this.time = 0;
    this.data.clearUpdateRanges();
    this.data.needsUpdate = true;
  }
}
