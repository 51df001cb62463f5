/** A magnetic meteor: its field deflects shots. It switches on and off at regular intervals. */
import { TorusGeometry, Vector3 } from "three";
import { runNow } from "../../../core/loop/run-clock";
import { after } from "../../../core/operations";
import type { PlayerProjectileRecord, VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { random } from "../../../core/values/random";
import { emitParticles } from "../../../engine/effects/emitters";
import type { KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";
import { cage, shell } from "./shapes";

/** The length of a full cycle, and the part of it in which the field is on. */
const CYCLE_MS = 4400;
const ON_MS = 2600;
/** The field flickers for this long before it switches on. */
const FLICKER_MS = 400;

const hoop = () => new TorusGeometry(1, 0.035, 4, 36);

export class Magnetic extends MeteorKind {
  /** The radius of the field. */
  readonly fieldR = 2.6 * this.radius + 0.4;
  /** A random offset, so that not all fields switch at the same time. */
  private readonly offset = random() * CYCLE_MS;
  private zapAt = Number.NEGATIVE_INFINITY;
  private readonly first = this.addGlowMesh("kind hoop", hoop, this.row.color, 0.8);
  private readonly second = this.addGlowMesh("kind hoop", hoop, this.row.color, 0.8);
  private readonly field = this.addGlowMesh("kind shell", shell, this.row.color, 0);
  private readonly edges = this.addGlowMesh("kind cage", cage, 0xe2c4ff, 0);

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.first.scale.setScalar(1.35 * this.radius);
    this.second.scale.setScalar(1.53 * this.radius);
    this.field.scale.setScalar(this.fieldR);
    this.edges.scale.setScalar(1.01 * this.fieldR);
  }

  private cycleTime(now: number): number {
    return (now + this.offset) % CYCLE_MS;
  }

  isUp(now: number): boolean {
    return this.cycleTime(now) < ON_MS;
  }

  override priority(now: number): number {
    return this.isUp(now) ? -320 : 120;
  }

  step(now: number): void {
    const { first, second, field, edges } = this;
    first.rotation.x += 0.05;
    first.rotation.y += 0.02;
    second.rotation.y -= 0.045;
    second.rotation.z += 0.03;
    const isUp = this.isUp(now);
    const flicker = this.cycleTime(now) > CYCLE_MS - FLICKER_MS && Math.sin(0.06 * now) > 0 ? 0.6 : 0;
    const zap = Math.max(0, 1 - (now - this.zapAt) / 200);
    field.material.opacity = isUp ? 0.07 + 0.03 * Math.sin(0.012 * now) + 0.25 * zap : 0.05 * flicker;
    edges.material.opacity = isUp ? 0.22 + 0.5 * zap : 0.2 * flicker;
    if (isUp) edges.rotation.y += 0.012;
    first.material.opacity = second.material.opacity = isUp ? 0.9 : 0.35;
  }

  /** Deflects a shot that has entered the field. The shot can't hit this meteor any more. */
  deflect(shot: PlayerProjectileRecord): void {
    const { position } = shot.mesh;
    outward.subVectors(position, this.position);
    const distance = outward.length();
    if (distance < 0.001 || distance > this.fieldR || shot.hitTargets.has(this.meteor)) return;
    const now = runNow();
    if (!this.isUp(now)) return;
    outward.divideScalar(distance);
    const { velocity } = shot;
    const speed = velocity.length();
    const inward = velocity.dot(outward);
    if (inward < 0) velocity.addScaledVector(outward, -2 * inward);
    velocity.addScaledVector(outward, 0.35 * speed).setLength(speed);
    position.copy(this.position).addScaledVector(outward, this.fieldR + 0.05);
    shot.hitTargets.add(this.meteor);
    if (shot.target === this.meteor) shot.target = null;
    this.zapAt = now;
    emitParticles(position, 4, 0xe2c4ff, true);
  }
}

const outward = new Vector3();

declare module "../../../core/state/records" {
  interface PlayerProjectileRecord {
    /** The charge of a rail shot, 0 to 1. */
    railCharged?: number;
  }
}

after("updateProjectileHoming", "meteor-kinds", (_, shot) => {
  // A rail shot with at least half a charge flies through all fields.
  if ((shot.railCharged ?? 0) >= 0.5) return;
  for (const { __mt: kind } of run.obstacles) if (kind instanceof Magnetic) kind.deflect(shot);
});
