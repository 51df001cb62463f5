/** One pool of equal-shaped particles: a block of numbers and one draw, whatever their number. */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  type ShaderMaterial,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { KINDS } from "./particle-shader";

/**
 * One particle of the pools; velocities, spin, growth and life go by steps. What
 * grows (smoke, fire, light) floats, all else falls.
 */
export interface PuffRequest {
  x: number;
  y: number;
  z: number;
  vx?: number;
  vy?: number;
  vz?: number;
  rx?: number;
  ry?: number;
  rz?: number;
  /** Extent on all axes, or on each. */
  size?: number;
  sx?: number;
  sy?: number;
  sz?: number;
  scale?: number;
  growth?: number;
  spin?: number;
  life?: number;
  opacity?: number;
  color?: number | Color;
  /** Light that adds to what is behind it; glows, rings and disks always do. */
  additive?: boolean;
  /** It comes from the pilot's own ship, and is seen in full over its hull. */
  fromShip?: boolean;
  /** A glow faces the camera; a ring and a disk lie flat, their `size` being the radius. */
  shape?: "sphere" | "box" | "tetra" | "glow" | "ring" | "disk";
}

/** Numbers per particle, laid out as the shader reads them. */
const LAYOUT = { birth: 4, flight: 4, turn: 4, extent: 4, tint: 4, light: 1, own: 1 } as const;
const STRIDE = 22;

/** How far the square reaches beyond what it shows: a ring has a haze, an orb a halo, smoke a ragged edge. */
const REACH = { glow: 1, ring: 1 / 0.86, disk: 1, orb: 2.4, smoke: 1.4 };

const tint = new Color();

export class ParticlePool {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  /** Live particles; they fill the block from its start. */
  count = 0;
  private readonly numbers: Float32Array;
  /** The step at which each particle ends. */
  private readonly ends: Float64Array;
  private readonly buffer: InstancedInterleavedBuffer;
  /** What the graphics card does not know yet, in particles. */
  private dirtyFrom = 0;
  private dirtyTo = 0;
  private readonly uploadRange = { start: 0, count: 0 };
  /** Drawn once while still empty, the pool has its shader ready before the first blast. */
  private drawn = false;

  constructor(
    name: string,
    shape: BufferGeometry,
    material: ShaderMaterial,
    readonly capacity: number,
  ) {
    this.numbers = new Float32Array(capacity * STRIDE);
    this.ends = new Float64Array(capacity);
    this.buffer = new InstancedInterleavedBuffer(this.numbers, STRIDE);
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
    geometry.userData.keepAlive = true;

    this.mesh = new Mesh(geometry, material);
    this.mesh.name = `virizaParticleBatch ${name}`;
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = DRAW_ORDER.glow;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.onAfterRender = () => {
      this.drawn = true;
    };
  }

  /** Adds a particle that is born `now`. At the limit the one nearest to its end gives way. */
  write(puff: Readonly<PuffRequest>, now: number, limit = this.capacity): void {
    const slot = this.count < limit ? this.count++ : this.nearestToItsEnd();
    const { shape = "sphere", additive } = puff;
    const life = puff.life || 30;
    const scale = puff.scale || 1;
    const size = puff.size || 0.05;
    const kind = shape === "box" || shape === "tetra" ? null : shape !== "sphere" ? shape : additive ? "orb" : "smoke";
    const extent = kind ? scale * REACH[kind] : scale;
    this.ends[slot] = now + life;
    this.touch(slot);

    const { numbers } = this;
    const at = slot * STRIDE;
    numbers[at] = puff.x;
    numbers[at + 1] = puff.y;
    numbers[at + 2] = puff.z;
    numbers[at + 3] = now;
    numbers[at + 4] = puff.vx ?? 0;
    numbers[at + 5] = puff.vy ?? 0;
    numbers[at + 6] = puff.vz ?? 0;
    numbers[at + 7] = life;
    numbers[at + 8] = kind ? KINDS[kind] : (puff.rx ?? 0);
    numbers[at + 9] = puff.ry ?? 0;
    numbers[at + 10] = puff.rz ?? 0;
    numbers[at + 11] = puff.spin ?? 0;
    numbers[at + 12] = (puff.sx || size) * extent;
    numbers[at + 13] = (puff.sy || size) * extent;
    numbers[at + 14] = (puff.sz || size) * extent;
    numbers[at + 15] = (puff.growth ?? 0) / scale;
    // The picture is made of light; colours are meant as they look.
    tint
      .set(puff.color ?? 0xffffff)
      .convertSRGBToLinear()
      .toArray(numbers, at + 16);
    numbers[at + 19] = puff.opacity ?? 1;
    numbers[at + 20] = additive || shape === "glow" || shape === "ring" || shape === "disk" ? 1 : 0;
    numbers[at + 21] = puff.fromShip ? 1 : 0;
  }

  private nearestToItsEnd(): number {
    let found = 0;
    for (let i = 1; i < this.count; i++) if ((this.ends[i] as number) < (this.ends[found] as number)) found = i;
    return found;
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
      this.numbers.copyWithin(slot * STRIDE, last * STRIDE, (last + 1) * STRIDE);
      this.touch(slot);
    }
  }

  private touch(slot: number): void {
    this.dirtyFrom = this.dirtyTo === 0 ? slot : Math.min(this.dirtyFrom, slot);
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
