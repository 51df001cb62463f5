/** Coins are seen and taken more easily than their size would allow: they glow in a ring. It is faint beside the rings that warn. */
import { Mesh, TorusGeometry } from "three";
import { lightHex } from "../../core/scene/light-colour";
import type { CoinRecord } from "../../core/state/records";
import { getProjectileFxBasicMaterial, getProjectileFxGeometry } from "./shared-looks";

const SIZE = 1.28;
const REACH = 1.18;
const GOLD = lightHex(0xffc02e);

const ring = () => new TorusGeometry(0.58, 0.026, 8, 48).rotateX(Math.PI / 2);

export function addCoinLook(coin: CoinRecord): void {
  coin.mesh.scale.multiplyScalar(SIZE);
  coin.radius *= REACH;
  const halo = new Mesh(getProjectileFxGeometry("rewardHalo", ring), getProjectileFxBasicMaterial(GOLD, 0.3));
  halo.position.y = -0.05;
  coin.mesh.add(halo);
}
