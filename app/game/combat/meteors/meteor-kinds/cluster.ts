/** A cluster: shot down high over the deck, it breaks into three pieces that fall fast. */
import { DodecahedronGeometry, Group, Mesh, MeshStandardMaterial, type Vector3Like } from "three";
import { ops } from "../../../core/operations";
import { lightOf } from "../../../core/scene/light-colour";
import type { VirizaRecord } from "../../../core/state/records";
import { random } from "../../../core/values/random";
import { roundUp } from "../../../core/values/rounding";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-looks";
import { keepAlive } from "../../../engine/scene/shared-marks";
import { spawnFragment } from "../fragments";
import { paintMeteor } from "../meteor-look";
import { CLUSTER_SHARD, type KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";

/** Closer to its strike than this it stays in one piece. */
const LEAST_HEIGHT = 0.5;
const PIECES = 3;

const pebble = () => new DodecahedronGeometry(1);
const stone = keepAlive(
  new MeshStandardMaterial({
    color: 0x6b4a2a,
    emissive: lightOf(CLUSTER_SHARD.color),
    emissiveIntensity: 0.6,
    roughness: 0.7,
  }),
);

export class Cluster extends MeteorKind {
  private readonly orbit = new Group();

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.fx.add(this.orbit);
    this.glow(row.color, 0.4, 2.6 * this.radius);
    for (let i = 0; i < PIECES; i++) {
      const rock = new Mesh(getProjectileFxGeometry("kind pebble", pebble), stone);
      const angle = (2 * Math.PI * i) / PIECES;
      rock.position.set(Math.cos(angle), 0, Math.sin(angle)).multiplyScalar(1.45 * this.radius);
      rock.scale.setScalar(0.26 * this.radius);
      this.orbit.add(rock);
    }
  }

  step(now: number): void {
    this.orbit.rotation.y += 0.03;
    this.orbit.rotation.x = 0.4 * Math.sin(0.001 * now);
  }
}

/** Breaks a cluster that has just been shot down where it was. */
export function breakUp(meteor: VirizaRecord, { x, y, z }: Vector3Like): void {
  if (y <= ops.getVirizaPlatformImpactY(meteor) + LEAST_HEIGHT) return;
  const turn = random() * Math.PI * 2;
  for (let i = 0; i < PIECES; i++) {
    const angle = turn + (2 * Math.PI * i) / PIECES;
    const piece = spawnFragment({ x: x + 0.9 * Math.cos(angle), y, z: z + 0.9 * Math.sin(angle) }, 0.55, CLUSTER_SHARD);
    if (!piece) continue;
    piece.radius *= 0.66;
    piece.health = piece.maxHealth = Math.max(1, roundUp(meteor.maxHealth * 0.2));
    piece.speed = Math.max(0.05, piece.speed * 1.7);
    piece.drift = 0.012 * Math.cos(angle);
    paintMeteor(piece, CLUSTER_SHARD.color);
  }
}
