/** The coin model: a thick golden disc under a shaft of light as high as ships fly. */
import { CylinderGeometry, Group, Mesh, MeshStandardMaterial, OctahedronGeometry, TorusGeometry } from "three";
import { linearHex } from "../../core/scene/linear-colour";
import { addSharedLook } from "../../engine/effects/shared-look";
import {
  addProjectileHalo,
  getProjectileFxBasicMaterial,
  getProjectileFxGeometry,
} from "../../engine/effects/shared-materials";
import { keepAlive } from "../../engine/scene/shared-resources";

const gold = keepAlive(
  new MeshStandardMaterial({
    color: 0xffd34f,
    emissive: 0xffa600,
    emissiveIntensity: 0.35,
    metalness: 0.65,
    roughness: 0.18,
  }),
);

export const createCoin = () => addSharedLook(new Group(), "coin", build);

function build(coin: Group): void {
  const shape = getProjectileFxGeometry;
  const body = new Mesh(
    shape("coinBody", () => new CylinderGeometry(0.27, 0.27, 0.08, 32).rotateX(Math.PI / 2)),
    gold,
  );
  const halo = new Mesh(
    shape("coinHalo", () => new TorusGeometry(0.34, 0.025, 4, 28)),
    getProjectileFxBasicMaterial(0xffd34f, 0.6),
  );
  const crest = new Mesh(
    shape("coinCrest", () => new OctahedronGeometry(0.13).scale(1, 1, 0.5)),
    getProjectileFxBasicMaterial(0xffffff, 0.5),
  );
  // Ships fly high above the deck, so the light shows the player where to fly.
  const shaft = new Mesh(
    shape("coinShaft", () => new CylinderGeometry(0.02, 0.13, 1.5, 12, 1, true).translate(0, 0.75, 0)),
    getProjectileFxBasicMaterial(0xff8a00, 0.14),
  );
  // Fainter than warning rings.
  const ring = new Mesh(
    shape("rewardHalo", () => new TorusGeometry(0.58, 0.026, 4, 32).rotateX(Math.PI / 2)),
    getProjectileFxBasicMaterial(linearHex(0xffc02e), 0.3),
  );
  ring.position.y = -0.05;
  coin.add(body, halo, crest, shaft, ring);
  addProjectileHalo(coin, 0xffd34f, 0.95, 0.32);
}
