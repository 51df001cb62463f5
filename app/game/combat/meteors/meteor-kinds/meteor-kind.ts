/** The base class of all meteor kinds. Each instance belongs to one meteor, and has its effects and behaviour. */
import { type BufferGeometry, Group, NormalBlending, type Object3D, type Vector3 } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import type { VirizaRecord } from "../../../core/state/records";
import { attachGlowMesh, attachGlowSprite } from "../../../engine/effects/attached-glows";
import { drawInBatch } from "../../../engine/effects/shot-batch";
import type { KindId, KindRow } from "./kinds.data";

declare module "../../../core/state/records" {
  interface VirizaRecord {
    /** Its kind, if it is special. */
    __mt?: MeteorKind;
  }
}

const RIM = 0x04170d;

/** All times come from `runNow()`, which stops in a menu pause. */
export abstract class MeteorKind {
  readonly id: KindId;
  phase: "drift" | "lock" | "charge" = "drift";
  /** The effects, in world units. They are children of the meteor's mesh, so they are disposed with it. */
  protected readonly fx = new Group();

  constructor(
    protected readonly meteor: VirizaRecord,
    protected readonly row: KindRow,
  ) {
    this.id = row.id;
    this.fx.name = "virizaTypeFx";
    this.fx.scale.setScalar(1 / meteor.mesh.scale.x);
    meteor.mesh.add(this.fx);
    drawInBatch(this.fx);
  }

  /** Called in each simulation step, after the meteor has moved. */
  abstract step(now: number): void;

  /** Called when the meteor was shot down. In a squad only the host calls it for kills of the others. */
  onShotDown(): void {}

  /** Added to the meteor's score when the guns pick a target. */
  priority(_now: number): number {
    return 0;
  }

  protected get position(): Vector3 {
    return this.meteor.mesh.position;
  }

  protected get radius(): number {
    return this.meteor.radius;
  }

  /** Adds a glowing mesh to the kind's effects, or to another `parent`. */
  protected addGlowMesh(
    name: string,
    build: () => BufferGeometry,
    color: number,
    opacity: number,
    parent: Object3D = this.fx,
  ) {
    return attachGlowMesh(parent, name, build, color, opacity);
  }

  /**
   * Adds a symbol with a dark outline. It uses normal blending to cover the flames and smoke behind it. An additive
   * glow would be lost in them.
   */
  protected addSymbol(name: string, build: () => BufferGeometry, color: number) {
    const face = this.addGlowMesh(name, build, color, 0.95);
    const rim = this.addGlowMesh(name, build, RIM, 0.95, face);
    rim.scale.setScalar(1.3);
    for (const { material } of [face, rim]) material.blending = NormalBlending;
    face.renderOrder = DRAW_ORDER.burst;
    rim.renderOrder = DRAW_ORDER.light;
    return face;
  }

  /** Adds a soft round glow. */
  protected addGlow(color: number, opacity: number, size: number) {
    return attachGlowSprite(this.fx, color, opacity, size);
  }
}
