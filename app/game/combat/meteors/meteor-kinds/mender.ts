/** A mender: it heals the damaged meteors around it every few seconds. */
import { BoxGeometry, type Mesh, type MeshBasicMaterial } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { runNow } from "../../../core/loop/run-clock";
import type { VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { random } from "../../../core/values/random";
import { emitParticles } from "../../../engine/effects/emitters";
import { revealVirizaHealthBar, updateVirizaHealthBar } from "../../threats/health-bar";
import type { KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";
import { beam, flatRing } from "./shapes";

const HEAL_GAP_MS = 2400;
const RADIUS = 4.2;
const MAX_HEALED = 4;
const MAX_BEAMS = 6;
const BEAM_MS = 450;
const PULSE_MS = 600;

const cross = () => mergeGeometries([new BoxGeometry(0.19, 0.69, 0.1), new BoxGeometry(0.69, 0.19, 0.1)]);

interface HealBeam {
  line: Mesh;
  target: VirizaRecord;
  startedAt: number;
}

export class Mender extends MeteorKind {
  private nextHeal = runNow() + 1600 + 800 * random();
  private pulseAt = Number.NEGATIVE_INFINITY;
  private beams: HealBeam[] = [];
  private readonly cross = this.addSymbol("kind cross", cross, this.row.color);
  private readonly pulse = this.addGlowMesh("kind ring", flatRing, this.row.color, 0);

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.cross.scale.setScalar(1.1 * this.radius);
    this.addGlow(row.color, 0.35, 2.4 * this.radius);
  }

  override priority(): number {
    return 240;
  }

  step(now: number): void {
    if (now >= this.nextHeal) {
      this.nextHeal = now + HEAL_GAP_MS;
      this.healPulse(now);
    }
    const { cross, pulse } = this;
    // The cross faces the camera and is in front of the flames.
    cross.quaternion.copy(stage.camera.quaternion);
    cross.position.set(0, this.radius * 1.7 + 0.08 * Math.sin(0.004 * now), 0);
    cross.material.opacity = 0.7 + 0.3 * Math.sin(0.01 * now);
    const share = (now - this.pulseAt) / PULSE_MS;
    pulse.material.opacity = Math.max(0, 0.7 * (1 - share));
    pulse.scale.setScalar(0.4 + RADIUS * Math.min(1, share));
    if (this.beams.length > 0) this.beams = this.beams.filter((healing) => this.drawBeam(healing, now));
  }

  private healPulse(now: number): void {
    this.pulseAt = now;
    let healed = 0;
    for (const other of run.obstacles) {
      if (healed === MAX_HEALED) return;
      const isHurt = other.health > 0 && other.health < other.maxHealth;
      if (other === this.meteor || !isHurt || other.mesh.position.distanceTo(this.position) > RADIUS) continue;
      healed++;
      other.health = Math.min(other.maxHealth, other.health + Math.max(1, 0.12 * other.maxHealth));
      revealVirizaHealthBar(other, 1200);
      updateVirizaHealthBar(other);
      emitParticles(other.mesh.position, 4, this.row.color, true);
      if (this.beams.length < MAX_BEAMS) {
        this.beams.push({
          line: this.addGlowMesh("kind beam", beam, this.row.color, 0.9),
          target: other,
          startedAt: now,
        });
      }
    }
  }

  /** Updates a beam from the mender to a healed meteor. Returns false once it is over. */
  private drawBeam({ line, target, startedAt }: HealBeam, now: number): boolean {
    const age = (now - startedAt) / BEAM_MS;
    if (age >= 1 || !run.obstacles.includes(target)) {
      line.removeFromParent();
      (line.material as MeshBasicMaterial).dispose();
      return false;
    }
    line.scale.set(0.04, 0.04, this.position.distanceTo(target.mesh.position));
    line.lookAt(target.mesh.position);
    (line.material as MeshBasicMaterial).opacity = 0.9 * (1 - age);
    return true;
  }
}
