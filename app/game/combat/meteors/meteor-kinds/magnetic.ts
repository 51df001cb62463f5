/** A magnetic meteor: its field turns shots away while it is up, and is down for a while in between. */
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

/** Milliseconds from one rise of the field to the next, and how long it stays up. */
const CYCLE = 4400;
const UP = 2600;
/** It flickers for so long before it rises. */
const FLICKER = 400;

const hoop = () => new TorusGeometry(1, 0.035, 6, 48);

export class Magnetic extends MeteorKind {
  readonly fieldR = 2.6 * this.radius + 0.4;
  private readonly cycle = random() * CYCLE;
  private zapAt = Number.NEGATIVE_INFINITY;
  private readonly first = this.light("kind hoop", hoop, this.row.color, 0.8);
  private readonly second = this.light("kind hoop", hoop, this.row.color, 0.8);
  private readonly field = this.light("kind shell", shell, this.row.color, 0);
  private readonly edges = this.light("kind cage", cage, 0xe2c4ff, 0);

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.first.scale.setScalar(1.35 * this.radius);
    this.second.scale.setScalar(1.53 * this.radius);
    this.field.scale.setScalar(this.fieldR);
    this.edges.scale.setScalar(1.01 * this.fieldR);
  }

  private moment(now: number): number {
    return (now + this.cycle) % CYCLE;
  }

  isUp(now: number): boolean {
    return this.moment(now) < UP;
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
    const flicker = this.moment(now) > CYCLE - FLICKER && Math.sin(0.06 * now) > 0 ? 0.6 : 0;
    const zap = Math.max(0, 1 - (now - this.zapAt) / 200);
    field.material.opacity = isUp ? 0.07 + 0.03 * Math.sin(0.012 * now) + 0.25 * zap : 0.05 * flicker;
    edges.material.opacity = isUp ? 0.22 + 0.5 * zap : 0.2 * flicker;
    if (isUp) edges.rotation.y += 0.012;
    first.material.opacity = second.material.opacity = isUp ? 0.9 : 0.35;
  }

  /** Bends a shot that has come into the field outwards; it never comes back to this meteor. */
  turnAway(shot: PlayerProjectileRecord): void {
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
    /** How far a rail shot was charged, 0 to 1. */
    railCharged?: number;
  }
}

after("updateProjectileHoming", "meteor-kinds", (_, shot) => {
  // A rail shot that was charged by half passes through any field.
  if ((shot.railCharged ?? 0) >= 0.5) return;
  for (const { __mt: kind } of run.obstacles) if (kind instanceof Magnetic) kind.turnAway(shot);
});
