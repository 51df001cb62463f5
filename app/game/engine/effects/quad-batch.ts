/**
 * Instanced quads in immediate mode: all instances are written again for each frame and drawn in one call.
 *
 * An empty batch still draws one, too small to see. Without a graphics card, the browser compiles many shaders again
 * when a draw call is added before theirs, which would freeze the game in the middle of a fight.
 */
import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  PlaneGeometry,
  type ShaderMaterial,
} from "three";

/** From -1 to 1. Two segments high, so that a shader can bend it in the middle. */
const quad: BufferGeometry = new PlaneGeometry(2, 2, 1, 2);

export class QuadBatch {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  readonly numbers: Float32Array;
  private readonly stride: number;
  private readonly buffer: InstancedInterleavedBuffer;
  private count = 0;
  private wasEmpty = false;

  /** `layout` has the shader's instance attributes with their sizes, in buffer order. */
  constructor(
    name: string,
    layout: Readonly<Record<string, number>>,
    material: ShaderMaterial,
    private readonly capacity: number,
  ) {
    this.stride = Object.values(layout).reduce((sum, size) => sum + size, 0);
    this.numbers = new Float32Array(capacity * this.stride);
    this.buffer = new InstancedInterleavedBuffer(this.numbers, this.stride);
    this.buffer.setUsage(DynamicDrawUsage);
    const geometry = new InstancedBufferGeometry();
    geometry.userData.keepAlive = material.userData.keepAlive = true;
    geometry.index = quad.index;
    geometry.setAttribute("position", quad.getAttribute("position"));
    let offset = 0;
    for (const [attribute, size] of Object.entries(layout)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    this.mesh = new Mesh(geometry, material);
    this.mesh.name = name;
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
  }

  /** Starts a new frame. */
  begin(): void {
    this.count = 0;
  }

  /** Adds a quad and returns the offset of its values in `numbers`. In a full batch the last quad is overwritten. */
  next(): number {
    this.count = Math.min(this.capacity, this.count + 1);
    return (this.count - 1) * this.stride;
  }

  /** Sends this frame's quads to the GPU. */
  upload(): void {
    const isEmpty = this.count === 0;
    this.mesh.geometry.instanceCount = Math.max(1, this.count);
    if (isEmpty && this.wasEmpty) return;
    if (isEmpty) this.numbers.fill(1e-6, 0, this.stride); // a shader may normalize them, which fails with 0
    this.buffer.needsUpdate = true;
    this.wasEmpty = isEmpty;
  }
}
