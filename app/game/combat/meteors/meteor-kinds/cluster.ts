/** A cluster: when it is shot down high above the deck, it breaks into three fast fragments. */
import { DodecahedronGeometry, Group, Mesh, MeshStandardMaterial } from "three";
import { linearColor } from "../../../core/scene/linear-colour";
import type { VirizaRecord } from "../../../core/state/records";
import { roundUp } from "../../../core/values/math";
import { random } from "../../../core/values/random";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { keepAlive } from "../../../engine/scene/shared-resources";
import { getVirizaPlatformImpactY } from "../../threats/impact-height";
import { spawnFragment } from "../fragments";
import { paintMeteor } from "../meteor-look";
import { CLUSTER_SHARD, type KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";

/** It only breaks if it is at least this far above its impact height. */
const MIN_HEIGHT = 0.5;
const FRAGMENTS = 3;

const pebble = () => new DodecahedronGeometry(1);
const stone = keepAlive(
  new MeshStandardMaterial({
    color: 0x6b4a2a,
    emissive: linearColor(CLUSTER_SHARD.color),
    emissiveIntensity: 0.6,
    roughness: 0.7,
  }),
);

export class Cluster extends MeteorKind {
  private readonly orbit = new Group();

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.fx.add(this.orbit);
    this.addGlow(row.color, 0.4, 2.6 * this.radius);
    for (let i = 0; i < FRAGMENTS; i++) {
      const rock = new Mesh(getProjectileFxGeometry("kind pebble", pebble), stone);
      const angle = (2 * Math.PI * i) / FRAGMENTS;
      rock.position.set(Math.cos(angle), 0, Math.sin(angle)).multiplyScalar(1.45 * this.radius);
      rock.scale.setScalar(0.26 * this.radius);
      this.orbit.add(rock);
    }
  }

  step(now: number): void {
    this.orbit.rotation.y += 0.03;
    this.orbit.rotation.x = 0.4 * Math.sin(0.001 * now);
  }

  override onShotDown(): void {
    const { meteor } = this;
    const { x, y, z } = this.position;
    if (y <= getVirizaPlatformImpactY(meteor) + MIN_HEIGHT) return;
    const turn = random() * Math.PI * 2;
    for (let i = 0; i < FRAGMENTS; i++) {
      const angle = turn + (2 * Math.PI * i) / FRAGMENTS;
      const fragment = spawnFragment(
        { x: x + 0.9 * Math.cos(angle), y, z: z + 0.9 * Math.sin(angle) },
        0.55,
        CLUSTER_SHARD,
      );
      if (!fragment) continue;
      fragment.radius *= 0.66;
      fragment.health = fragment.maxHealth = Math.max(1, roundUp(meteor.maxHealth * 0.2));
      fragment.speed = Math.max(0.05, fragment.speed * 1.7);
      fragment.drift = 0.012 * Math.cos(angle);
      paintMeteor(fragment, CLUSTER_SHARD.color);
    }
  }
}
