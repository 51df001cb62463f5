/** One pool of equal-shaped particles: a block of numbers and one draw, whatever their number. */
import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  type ShaderMaterial,
} from "three";

/** Numbers per particle, laid out as the shader reads them. */
const LAYOUT = { birth: 4, flight: 4, turn: 4, extent: 4, tint: 4, light: 1 } as const;
const STRIDE = 21;

export class ParticlePool {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  /** Live particles; they fill the block from its start. */
  count = 0;
  private readonly data: Float32Array;
  /** The step at which each particle ends. */
  private readonly ends: Float64Array;
  private readonly buffer: InstancedInterleavedBuffer;
  /** What the graphics card does not know yet, in particles. */
  private dirtyFrom = 0;
  private dirtyTo = 0;
  /** Drawn once while still empty, the pool has its shader ready before the first blast. */
  private drawn = false;
  private readonly uploadRange = { start: 0, count: 0 };

  constructor(
    name: string,
    shape: BufferGeometry,
    material: ShaderMaterial,
    readonly capacity: number,
  ) {
    this.data = new Float32Array(capacity * STRIDE);
    this.ends = new Float64Array(capacity);
    this.buffer = new InstancedInterleavedBuffer(this.data, STRIDE);
    this.buffer.setUsage(DynamicDrawUsage);
    this.buffer.onUpload(() => {
      this.dirtyFrom = this.dirtyTo = 0;
    });

    const geometry = new InstancedBufferGeometry();
    geometry.index = shape.index;
    geometry.setAttribute("position", shape.getAttribute("position"));
    geometry.setAttribute("normal", shape.getAttribute("normal"));
    let offset = 0;
    for (const [attribute, size] of Object.entries(LAYOUT)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    geometry.instanceCount = 0;
    geometry.userData.__virizaShared = true;

    this.mesh = new Mesh(geometry, material);
    this.mesh.name = `virizaParticleBatch ${name}`;
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = 2;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.onAfterRender = () => {
      this.drawn = true;
    };
  }

  /**
   * Opens a place for a particle that lives from `now` for `life` steps and
   * returns where its numbers start. At the limit the one nearest to its end
   * gives way.
   */
  open(now: number, life: number, limit = this.capacity): number {
    const slot = this.count < limit ? this.count++ : this.nearestToItsEnd();
    this.ends[slot] = now + life;
    this.touch(slot);
    return slot * STRIDE;
  }

  private nearestToItsEnd(): number {
    let found = 0;
    for (let i = 1; i < this.count; i++) if ((this.ends[i] as number) < (this.ends[found] as number)) found = i;
    return found;
  }

  get numbers(): Float32Array {
    return this.data;
  }

  /** Drops what has ended; the last particle fills each gap. */
  dropEnded(now: number): void {
    let slot = 0;
    while (slot < this.count) {
      if ((this.ends[slot] as number) > now) {
        slot += 1;
        continue;
      }
      const last = --this.count;
      if (slot === last) break;
      this.ends[slot] = this.ends[last] as number;
      this.data.copyWithin(slot * STRIDE, last * STRIDE, (last + 1) * STRIDE);
      this.touch(slot);
    }
  }

  private touch(slot: number): void {
    if (this.dirtyTo === 0) this.dirtyFrom = slot;
    this.dirtyFrom = Math.min(this.dirtyFrom, slot);
    this.dirtyTo = Math.max(this.dirtyTo, slot + 1);
  }

  /** Hands the changes to the next draw. */
  show(): void {
    this.mesh.geometry.instanceCount = this.count;
    this.mesh.visible = this.count > 0 || !this.drawn;
    if (this.dirtyTo === 0) return;
    this.uploadRange.start = this.dirtyFrom * STRIDE;
    this.uploadRange.count = (this.dirtyTo - this.dirtyFrom) * STRIDE;
    if (this.buffer.updateRanges.length === 0) this.buffer.updateRanges.push(this.uploadRange);
    this.buffer.needsUpdate = true;
  }

  clear(): void {
    this.count = 0;
  }
}
