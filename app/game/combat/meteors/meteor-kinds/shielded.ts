/**
 * A shielded meteor: each hit removes one layer of its shield, no matter how strong it is. Then the rock takes damage.
 */
import { Group, type Mesh } from "three";
import { runNow } from "../../../core/loop/run-clock";
import { ops, wrap } from "../../../core/operations";
import type { VirizaRecord } from "../../../core/state/records";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { meteorLight } from "../../../engine/scene/lights";
import type { KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";
import { cage, shell } from "./shapes";

const MAX_LAYERS = 5;
const SPARK = 0x9fe8ff;
/** The radius of the small spheres that show the remaining layers. */
const PIP = 0.16;

/** The number of layers. Sectors count from 1. */
const shieldLayers = (sector: number) => Math.min(MAX_LAYERS, 2 + Math.floor(sector / 8));

export class Shielded extends MeteorKind {
  shield = shieldLayers(ops.getMeteorSector().levelIndex + 1);
  private hitAt = Number.NEGATIVE_INFINITY;
  private readonly bubble = new Group();
  private readonly skin;
  private readonly edges;
  private readonly pips: Mesh[];

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.fx.add(this.bubble);
    this.skin = this.addGlowMesh("kind shell", shell, row.color, 0.16, this.bubble);
    this.edges = this.addGlowMesh("kind cage", cage, row.color, 0.55, this.bubble);
    this.skin.scale.setScalar(1.6 * this.radius);
    this.edges.scale.setScalar(1.62 * this.radius);
    this.pips = Array.from({ length: this.shield }, () => this.addSymbol("kind shell", shell, 0xbff3ff));
    for (const pip of this.pips) pip.scale.setScalar(PIP);
  }

  override priority(): number {
    return 60;
  }

  step(now: number): void {
    if (this.shield === 0) return;
    const { bubble, skin, edges, pips, radius } = this;
    const hit = Math.max(0, 1 - (now - this.hitAt) / 220);
    bubble.rotation.y += 0.01;
    bubble.rotation.x += 0.004;
    bubble.scale.setScalar(1 + 0.12 * hit);
    skin.material.opacity = 0.12 + 0.05 * Math.sin(0.006 * now) + 0.5 * hit;
    edges.material.opacity = (0.45 + 0.5 * hit) * meteorLight.value;
    for (let i = 0; i < pips.length; i++) {
      const angle = 0.003 * now + (2 * Math.PI * i) / pips.length;
      pips[i]?.position.set(Math.cos(angle) * 1.9 * radius, 0.15, Math.sin(angle) * 1.9 * radius);
    }
  }

  /** Removes the whole shield, for a meteor whose shield a teammate has already destroyed. */
  drop(): void {
    while (this.shield > 0) this.pop();
  }

  /** Removes one layer. */
  pop(): void {
    const { position, radius } = this;
    this.shield--;
    this.hitAt = runNow();
    this.pips.pop()?.removeFromParent();
    emitEnergyRing(position, SPARK, radius * 1.5, 0.05);
    emitParticles(position, 5, SPARK, true);
    if (this.shield > 0) return;
    this.bubble.visible = false;
    emitGlowFlash(position, this.row.color, 1.1, 18);
    emitEnergyRing(position, 0xffffff, radius * 2.2, 0.08);
    emitParticles(position, 18, SPARK, true);
    playNoiseBurst(0.12, 0.06, 2400, "highpass");
  }
}

/** The target's shield, if it has one with layers left. */
const shieldOf = (target: object) => {
  const kind = (target as VirizaRecord).__mt;
  return kind instanceof Shielded && kind.shield > 0 ? kind : null;
};

wrap("applyCombatDamage", "meteor-kinds", (next) => (target, damage, color, canCrit, source) => {
  const kind = shieldOf(target);
  if (!kind) return next(target, damage, color, canCrit, source);
  kind.pop();
  return { damage: 0, critical: false, color: SPARK, affinity: "shield" };
});

/** Hits that a shield has absorbed don't show a damage number. */
wrap("spawnFloatingDamageText", "meteor-kinds", (next) => (position, amount, critical, color) => {
  if (amount !== 0) next(position, amount, critical, color);
});
