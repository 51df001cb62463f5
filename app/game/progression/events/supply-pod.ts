/** The supply pod: it stands on the deck for a while, and pays when the meteors have spared it. */
import { BoxGeometry, Color, CylinderGeometry, Matrix4, MeshStandardMaterial, Vector3 } from "three";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { random, randomBetween } from "../../core/values/random";
import { BodyBatch } from "../../engine/effects/body-batch";
import { emitParticles } from "../../engine/effects/emitters";
import { draw, face, lay } from "../../engine/effects/lights";
import { paintedShape } from "../../engine/effects/painted-shape";

/** How near a strike hits the pod. */
const REACH = 2.4;
const HITS = 3;
const MINT = 0x62e6ae;
const SPENT = 0x3a2020;

const shape = paintedShape(
  [new CylinderGeometry(0.45, 0.55, 0.7, 12).translate(0, 0.35, 0), 0x5d7286],
  [new CylinderGeometry(0.57, 0.57, 0.08, 12).translate(0, 0.06, 0), MINT],
  [new CylinderGeometry(0.47, 0.47, 0.06, 12).translate(0, 0.7, 0), MINT],
  ...[0, 1, 2].map((leg): [BoxGeometry, number] => [
    new BoxGeometry(0.16, 0.6, 0.16).translate(0.56, 0.3, 0).rotateY((leg * 2 * Math.PI) / 3),
    0x33475a,
  ]),
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.6, roughness: 0.4, emissive: 0x06180f });
const bodies = new BodyBatch("supplyPod", shape, metal, 1);

const place = new Matrix4();
const white = new Color(0xffffff);
const part = new Vector3();
const end = new Vector3();

export class SupplyPod {
  hp = HITS;
  readonly x: number;
  readonly z: number;

  constructor() {
    const angle = 2 * Math.PI * random();
    const distance = 0.55 * ARENA_RADIUS * randomBetween(0.4, 0.9);
    this.x = distance * Math.cos(angle);
    this.z = distance * Math.sin(angle);
  }

  /** A place over the pod; the vector holds until the next call. */
  over(height: number): Vector3 {
    return part.set(this.x, height, this.z);
  }

  /** A meteor has struck the deck there; true when that was the last hit that the pod could take. */
  isLostTo({ x, z }: { x: number; z: number }): boolean {
    if (this.hp <= 0 || Math.hypot(x - this.x, z - this.z) >= REACH) return false;
    this.hp--;
    emitParticles(this.over(0.8), 16, 0xff6a3a);
    return this.hp === 0;
  }

  draw(time: number): void {
    bodies.write(place.makeTranslation(this.over(0.02)), white);
    face("glow", this.over(0.84), 0.45, MINT, Math.sin(0.012 * time) > 0 ? 1 : 0.3);
    lay("ring", this.over(0.08), REACH / 0.9, MINT, 0.45 + 0.25 * Math.sin(0.006 * time));
    draw("beam", this.over(0.12), end.copy(part).setY(5.12), 0.3, MINT, 0.45, 0);
    for (let hit = 0; hit < HITS; hit++) {
      const x = this.x + 0.3 * (hit - 1);
      part.set(x - 0.11, 1.17, this.z);
      end.set(x + 0.11, 1.17, this.z);
      draw("beam", part, end, 0.12, hit < this.hp ? MINT : SPENT);
    }
  }
}
