/** What all kinds have in common: they belong to one meteor, wear lights that fall with it, and have a step of their own. */
import { type BufferGeometry, Group, type Vector3 } from "three";
import type { VirizaRecord } from "../../core/records";
import { drawInBatch } from "../../effects/shot-batch";
import { wearGlow, wearLight } from "../../effects/worn-light";
import type { KindId, KindRow } from "./kinds.data";

declare module "../../core/records" {
  interface VirizaRecord {
    /** What kind it is of; most are of none. */
    __mt?: MeteorKind;
  }
}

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

  protected light(name: string, build: () => BufferGeometry, color: number, opacity: number, wearer = this.fx) {
    return wearLight(wearer, name, build, color, opacity);
  }

  protected glow(color: number, opacity: number, size: number) {
    return wearGlow(this.fx, color, opacity, size);
  }
}
