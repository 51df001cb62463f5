/**
 * Instances of one shape in immediate mode: callers write all of them again for each frame, and they are drawn in one
 * call. What isn't written disappears, so nothing has to be removed.
 *
 * An empty batch still draws one, too small to see, so that its shader is compiled in the menu and not in a fight.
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
import { keepAlive } from "../scene/shared-resources";

/** From -1 to 1. Two segments high, so that a shader can bend it in the middle. */
const quad: BufferGeometry = new PlaneGeometry(2, 2, 1, 2);

export class InstanceBatch {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  /** The values of all instances, one after another. */
  readonly numbers: Float32Array;
  readonly stride: number;
  private readonly buffer: InstancedInterleavedBuffer;
  private count = 0;

  /** `layout` has the shader's instance attributes with their sizes, in buffer order. */
  constructor(
    name: string,
    layout: Readonly<Record<string, number>>,
    material: ShaderMaterial,
    readonly capacity: number,
    shape = quad,
  ) {
    this.stride = Object.values(layout).reduce((sum, size) => sum + size, 0);
    this.numbers = new Float32Array(capacity * this.stride);
    this.buffer = new InstancedInterleavedBuffer(this.numbers, this.stride);
    this.buffer.setUsage(DynamicDrawUsage);
    const geometry = keepAlive(new InstancedBufferGeometry());
    geometry.index = shape.index;
    for (const name of ["position", "normal"]) geometry.setAttribute(name, shape.getAttribute(name));
    let offset = 0;
    for (const [attribute, size] of Object.entries(layout)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    this.mesh = new Mesh(geometry, keepAlive(material));
    this.mesh.name = name;
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
  }

  /** Adds an instance and returns the offset of its values in `numbers`. In a full batch the last one is overwritten. */
  next(): number {
    this.count = Math.min(this.capacity, this.count + 1);
    return (this.count - 1) * this.stride;
  }

  /** Sends the instances written since the last frame to the GPU. */
  upload(count = this.count): void {
    this.count = 0;
    if (count === 0) this.numbers.fill(1e-6, 0, this.stride); // a shader may normalize them, which fails with 0
    const drawn = Math.max(1, count);
    this.mesh.geometry.instanceCount = drawn;
    this.buffer.clearUpdateRanges();
    this.buffer.addUpdateRange(0, drawn * this.stride);
    this.buffer.needsUpdate = true;
  }
}
