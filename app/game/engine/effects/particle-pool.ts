/** A pool of particles with the same geometry: one instance buffer and one draw call. */
import { type BufferGeometry, Color, type ShaderMaterial } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { InstanceBatch } from "./instance-batch";
import { KINDS } from "./particle-shader";

/**
 * One particle. Velocity, spin and growth are per simulation step, life is in steps. Particles that grow (smoke, fire,
 * light) float, all others fall.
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
  /** Size on all axes, or one per axis. */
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
  /** Additive blending; always on for glows, rings and disks. */
  additive?: boolean;
  /** Emitted by the player's ship, so it doesn't fade out over the ship's hull. */
  fromShip?: boolean;
  /** A glow faces the camera; rings and disks are horizontal, and their `size` is the radius. */
  shape?: "sphere" | "box" | "tetra" | "glow" | "ring" | "disk";
}

/** The shader's instance attributes with their sizes, in buffer order. */
const LAYOUT = { birth: 4, flight: 4, turn: 4, extent: 4, tint: 4, light: 1, own: 1 } as const;

/**
 * Size of the quad relative to the particle's radius, with room for the haze of a ring, an orb's halo and smoke's soft
 * edge.
 */
const QUAD_SCALE = { glow: 1, ring: 1 / 0.86, disk: 1, orb: 2.4, smoke: 1.4 };

const tint = new Color();

export class ParticlePool {
  /** Number of live particles; they fill the buffer from the start. */
  count = 0;
  private readonly batch: InstanceBatch;
  /** The step at which each particle dies. */
  private readonly endSteps: Float64Array;

  constructor(name: string, shape: BufferGeometry, material: ShaderMaterial, capacity: number) {
    this.batch = new InstanceBatch(`virizaParticleBatch ${name}`, LAYOUT, material, capacity, shape);
    this.batch.mesh.renderOrder = DRAW_ORDER.glow;
    this.endSteps = new Float64Array(capacity);
  }

  get mesh() {
    return this.batch.mesh;
  }

  /** Adds a particle that is born at this step. At the limit it replaces the one closest to its end. */
  write(puff: Readonly<PuffRequest>, step: number, limit = this.batch.capacity): void {
    const slot = this.count < limit ? this.count++ : this.findNextToEnd();
    const { shape = "sphere", additive } = puff;
    const life = puff.life || 30;
    const scale = puff.scale || 1;
    const size = puff.size || 0.05;
    const kind = shape === "box" || shape === "tetra" ? null : shape !== "sphere" ? shape : additive ? "orb" : "smoke";
    const extent = kind ? scale * QUAD_SCALE[kind] : scale;
    this.endSteps[slot] = step + life;

    const { numbers, stride } = this.batch;
    const at = slot * stride;
    numbers[at] = puff.x;
    numbers[at + 1] = puff.y;
    numbers[at + 2] = puff.z;
    numbers[at + 3] = step;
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
    // Colour management is off, so convert by hand.
    tint
      .set(puff.color ?? 0xffffff)
      .convertSRGBToLinear()
      .toArray(numbers, at + 16);
    numbers[at + 19] = puff.opacity ?? 1;
    numbers[at + 20] = additive || shape === "glow" || shape === "ring" || shape === "disk" ? 1 : 0;
    numbers[at + 21] = puff.fromShip ? 1 : 0;
  }

  private findNextToEnd(): number {
    let found = 0;
    for (let i = 1; i < this.count; i++) if ((this.endSteps[i] as number) < (this.endSteps[found] as number)) found = i;
    return found;
  }

  /** Removes dead particles. The last particle moves into each gap. */
  dropEnded(step: number): void {
    const { numbers, stride } = this.batch;
    let slot = 0;
    while (slot < this.count) {
      if ((this.endSteps[slot] as number) > step) {
        slot += 1;
        continue;
      }
      const last = --this.count;
      if (slot === last) break;
      this.endSteps[slot] = this.endSteps[last] as number;
      numbers.copyWithin(slot * stride, last * stride, (last + 1) * stride);
    }
  }

  /** Sends the live particles to the GPU. */
  upload(): void {
    this.batch.upload(this.count);
  }

  clear(): void {
    this.count = 0;
  }
}
