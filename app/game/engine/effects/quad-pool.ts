/** Many flat things of one kind in a single draw. Their numbers are written anew for every frame. */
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

/** From -1 to 1, with a line of corners across its middle, so that its halves can go different ways. */
const quad: BufferGeometry = new PlaneGeometry(2, 2, 1, 2);

export class QuadPool {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  readonly numbers: Float32Array;
  private readonly stride: number;
  private readonly buffer: InstancedInterleavedBuffer;
  private count = 0;
  /** Drawn once while still empty, the pool has its shader ready before it is first needed. */
  private drawn = false;

  /** `layout` names the shader's attributes with their sizes, in order. */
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
    this.mesh.onAfterRender = () => {
      this.drawn = true;
    };
  }

  begin(): void {
    this.count = 0;
  }

  /** Where the next one's numbers start; past the capacity the last one is written over. */
  next(): number {
    this.count = Math.min(this.capacity, this.count + 1);
    return (this.count - 1) * this.stride;
  }

  show(): void {
    this.mesh.geometry.instanceCount = this.count;
    this.mesh.visible = this.count > 0 || !this.drawn;
    if (this.count > 0) this.buffer.needsUpdate = true;
  }
}
