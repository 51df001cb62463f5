/**
 * Glowing shapes in immediate mode: callers write every shape again for each frame, and all of them are one draw call.
 * What isn't written disappears, so nothing has to be removed.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  type ShaderMaterial,
  type Vector3Like,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";

/** The shader's instance attributes with their sizes, in buffer order. */
const LAYOUT = { spot: 4, aim: 4, tint: 4, kind: 1 } as const;
const STRIDE = 13;

const ORIGIN: Vector3Like = { x: 0, y: 0, z: 0 };
const tint = new Color();

export class LightBatch {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  private readonly numbers: Float32Array;
  private readonly buffer: InstancedInterleavedBuffer;
  private readonly uploadRange = { start: 0, count: 0 };
  private count = 0;
  private wasEmpty = true;

  constructor(
    name: string,
    baseGeometry: BufferGeometry,
    material: ShaderMaterial,
    private readonly capacity: number,
  ) {
    this.numbers = new Float32Array(capacity * STRIDE);
    this.buffer = new InstancedInterleavedBuffer(this.numbers, STRIDE);
    this.buffer.setUsage(DynamicDrawUsage);
    const geometry = new InstancedBufferGeometry();
    geometry.index = baseGeometry.index;
    geometry.setAttribute("position", baseGeometry.getAttribute("position"));
    let offset = 0;
    for (const [attribute, size] of Object.entries(LAYOUT)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    geometry.instanceCount = 0;
    geometry.userData.keepAlive = true;

    this.mesh = new Mesh(geometry, material);
    this.mesh.name = name;
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.renderOrder = DRAW_ORDER.light;
  }

  /**
   * Adds one shape to the next frame; ignored when the batch is full. The meaning of `aim` and `turn` depends on the
   * kind.
   */
  write(
    kind: number,
    at: Vector3Like,
    size: number,
    color: number,
    opacity: number,
    turn = 0,
    aim: Vector3Like = ORIGIN,
  ): void {
    if (this.count === this.capacity || opacity <= 0 || size <= 0) return;
    const { numbers } = this;
    const offset = this.count++ * STRIDE;
    numbers[offset] = at.x;
    numbers[offset + 1] = at.y;
    numbers[offset + 2] = at.z;
    numbers[offset + 3] = size;
    numbers[offset + 4] = aim.x;
    numbers[offset + 5] = aim.y;
    numbers[offset + 6] = aim.z;
    numbers[offset + 7] = turn;
    // Colour management is off, so convert by hand.
    tint
      .set(color)
      .convertSRGBToLinear()
      .toArray(numbers, offset + 8);
    numbers[offset + 11] = opacity;
    numbers[offset + 12] = kind;
  }

  /** Sends the shapes written since the last frame to the GPU. */
  upload(): void {
    const { mesh, buffer, uploadRange, count } = this;
    const isEmpty = count === 0;
    const drawn = Math.max(1, count); // see quad-batch.ts
    mesh.geometry.instanceCount = drawn;
    this.count = 0;
    if (isEmpty && this.wasEmpty) return;
    if (isEmpty) this.numbers.fill(0, 0, STRIDE);
    this.wasEmpty = isEmpty;
    uploadRange.count = drawn * STRIDE;
    if (buffer.updateRanges.length === 0) buffer.updateRanges.push(uploadRange);
    buffer.needsUpdate = true;
  }
}
