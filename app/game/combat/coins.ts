/** A coin on the deck: a thick golden disc with a glow round it. */
import { CylinderGeometry, Group, Mesh, MeshStandardMaterial, OctahedronGeometry, TorusGeometry } from "three";
import { define, ops } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";

declare module "../core/operations" {
  interface Operations {
    /** Asks for one coin on the deck; it may be refused. */
    spawnCoin(options?: { value?: number }): void;
  }
}

/** Coins come to lie within this distance of the deck's centre. */
const SPAWN_RADIUS = 7.15;

const gold = new MeshStandardMaterial({
  color: 0xffd34f,
  emissive: 0xffa600,
  emissiveIntensity: 0.35,
  metalness: 0.65,
  roughness: 0.18,
});
gold.userData.keepAlive = true;

function createCoin(): Group {
  const body = new Mesh(
    ops.getProjectileFxGeometry("coinBody", () => new CylinderGeometry(0.27, 0.27, 0.08, 32).rotateX(Math.PI / 2)),
    gold,
  );
  const halo = new Mesh(
    ops.getProjectileFxGeometry("coinHalo", () => new TorusGeometry(0.34, 0.025, 10, 36)),
    ops.getProjectileFxBasicMaterial(0xfff1a8, 0.85),
  );
  const crest = new Mesh(
    ops.getProjectileFxGeometry("coinCrest", () => new OctahedronGeometry(0.13).scale(1, 1, 0.5)),
    ops.getProjectileFxBasicMaterial(0xffffff, 0.72),
  );
  const group = new Group().add(body, halo, crest);
  ops.addProjectileHalo(group, 0xffd34f, 0.95, 0.32);
  return group;
}

define("spawnCoin", () => {
  const mesh = createCoin();
  const { x, z } = ops.randomPointInCircle(SPAWN_RADIUS);
  mesh.position.set(x, 0.7, z);
  stage.scene.add(mesh);
  run.coins.push({ mesh, radius: 0.52 });
});
