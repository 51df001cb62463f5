/** The supply pod of the event Supply drop. It stands on the deck, and three meteors that land near it destroy it. */
import { BoxGeometry, Color, CylinderGeometry, Matrix4, MeshStandardMaterial, Vector3 } from "three";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { random, randomBetween } from "../../core/values/random";
import { emitParticles } from "../../engine/effects/emitters";
import { drawBeam, drawBillboard, drawDisc } from "../../engine/effects/light-shapes";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { mergeWithVertexColors } from "../../engine/effects/vertex-colors";

/** Meteors that land within this distance hit the pod. */
const HIT_RADIUS = 2.4;
const MAX_HITS = 3;
const MINT = 0x62e6ae;
const LOST_HP = 0x3a2020;

const shape = mergeWithVertexColors(
  [new CylinderGeometry(0.45, 0.55, 0.7, 12).translate(0, 0.35, 0), 0x5d7286],
  [new CylinderGeometry(0.57, 0.57, 0.08, 12).translate(0, 0.06, 0), MINT],
  [new CylinderGeometry(0.47, 0.47, 0.06, 12).translate(0, 0.7, 0), MINT],
  ...[0, 1, 2].map((leg): [BoxGeometry, number] => [
    new BoxGeometry(0.16, 0.6, 0.16).translate(0.56, 0.3, 0).rotateY((leg * 2 * Math.PI) / 3),
    0x33475a,
  ]),
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.6, roughness: 0.4, emissive: 0x06180f });
const bodies = new MeshBatch("supplyPod", shape, metal, 1);

const matrix = new Matrix4();
const white = new Color(0xffffff);
const point = new Vector3();
const end = new Vector3();

export class SupplyPod {
  hp = MAX_HITS;
  readonly x: number;
  readonly z: number;

  constructor() {
    const angle = 2 * Math.PI * random();
    const distance = 0.55 * ARENA_RADIUS * randomBetween(0.4, 0.9);
    this.x = distance * Math.cos(angle);
    this.z = distance * Math.sin(angle);
  }

  /** A point above the pod. The next call reuses the vector. */
  pointAt(height: number): Vector3 {
    return point.set(this.x, height, this.z);
  }

  /** Damages the pod if a meteor's impact is near enough. True if that has destroyed it. */
  takeImpact({ x, z }: { x: number; z: number }): boolean {
    if (this.hp <= 0 || Math.hypot(x - this.x, z - this.z) >= HIT_RADIUS) return false;
    this.hp--;
    emitParticles(this.pointAt(0.8), 16, 0xff6a3a);
    return this.hp === 0;
  }

  draw(time: number): void {
    bodies.write(matrix.makeTranslation(this.pointAt(0.02)), white);
    drawBillboard("glow", this.pointAt(0.84), 0.45, MINT, Math.sin(0.012 * time) > 0 ? 1 : 0.3);
    drawDisc("ring", this.pointAt(0.08), HIT_RADIUS / 0.9, MINT, 0.45 + 0.25 * Math.sin(0.006 * time));
    end.set(this.x, 5.12, this.z);
    drawBeam("beam", this.pointAt(0.12), end, 0.3, MINT, 0.45, 0);
    // A bar for each hit that the pod can take.
    for (let hit = 0; hit < MAX_HITS; hit++) {
      const x = this.x + 0.3 * (hit - 1);
      point.set(x - 0.11, 1.17, this.z);
      end.set(x + 0.11, 1.17, this.z);
      drawBeam("beam", point, end, 0.12, hit < this.hp ? MINT : LOST_HP);
    }
  }
}
