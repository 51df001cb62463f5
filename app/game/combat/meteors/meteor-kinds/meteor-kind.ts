/** What all kinds have in common: they belong to one meteor, wear lights that fall with it, and have a step of their own. */
import { type BufferGeometry, Group, NormalBlending, type Object3D, type Vector3 } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import type { VirizaRecord } from "../../../core/state/records";
import { drawInBatch } from "../../../engine/effects/shot-batch";
import { wearGlow, wearLight } from "../../../engine/effects/worn-light";
import type { KindId, KindRow } from "./kinds.data";

declare module "../../../core/state/records" {
  interface VirizaRecord {
    /** What kind it is of; most are of none. */
    __mt?: MeteorKind;
  }
}

const RIM = 0x04170d;

/** Its times are `runNow()`'s, which stands in a menu pause. */
export abstract class MeteorKind {
  readonly id: KindId;
  phase: "drift" | "lock" | "charge" = "drift";
  /** Its lights, in world units; they leave the scene with their meteor and are freed with it. */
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

  /** One simulation step, after the meteor has moved. */
  abstract step(now: number): void;

  /** Added to its urgency as a target. */
  priority(_now: number): number {
    return 0;
  }

  protected get position(): Vector3 {
    return this.meteor.mesh.position;
  }

  protected get radius(): number {
    return this.meteor.radius;
  }

  protected light(
    name: string,
    build: () => BufferGeometry,
    color: number,
    opacity: number,
    wearer: Object3D = this.fx,
  ) {
    return wearLight(wearer, name, build, color, opacity);
  }

  /** A sign with a dark rim. It covers the flames and the smoke behind it: light alone would drown in them. */
  protected sign(name: string, build: () => BufferGeometry, color: number) {
    const face = this.light(name, build, color, 0.95);
    const rim = this.light(name, build, RIM, 0.95, face);
    rim.scale.setScalar(1.3);
    for (const { material } of [face, rim]) material.blending = NormalBlending;
    face.renderOrder = DRAW_ORDER.burst;
    rim.renderOrder = DRAW_ORDER.light;
    return face;
  }

  protected glow(color: number, opacity: number, size: number) {
    return wearGlow(this.fx, color, opacity, size);
  }
}
