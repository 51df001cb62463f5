/**
 * Makes coins easier to see and to collect: larger, with a wider pickup radius and a halo fainter than warning rings.
 */
import { Mesh, TorusGeometry } from "three";
import { linearHex } from "../../core/scene/linear-colour";
import type { CoinRecord } from "../../core/state/records";
import { getProjectileFxBasicMaterial, getProjectileFxGeometry } from "./shared-materials";

const SCALE = 1.28;
const PICKUP_SCALE = 1.18;
const GOLD = linearHex(0xffc02e);

const ring = () => new TorusGeometry(0.58, 0.026, 4, 32).rotateX(Math.PI / 2);

export function addCoinLook(coin: CoinRecord): void {
  coin.mesh.scale.multiplyScalar(SCALE);
  coin.radius *= PICKUP_SCALE;
  const halo = new Mesh(getProjectileFxGeometry("rewardHalo", ring), getProjectileFxBasicMaterial(GOLD, 0.3));
  halo.position.y = -0.05;
  coin.mesh.add(halo);
}
