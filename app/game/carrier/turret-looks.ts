/** What the deck's turrets look like: a foot, a head that turns on it, and two barrels that rise and kick. */
import { BoxGeometry, CylinderGeometry, Euler, Matrix4, Quaternion, TorusGeometry, Vector3 } from "three";
import { lightOf } from "../core/light-colour";
import { before } from "../core/operations";
import { BodyBatch } from "../effects/body-batch";
import { type DeckTurret, defenseState, MOST_TURRETS } from "./defense-run";
import { assemble, machineMaterial } from "./machine-parts";
import { drawShots } from "./turret-shots";
import { getWarUpgradeLevel } from "./upgrades";

const QUARTER = Math.PI / 2;
const LAMP = lightOf(0x49f5ff);

const foot = assemble(
  [new CylinderGeometry(0.62, 0.78, 0.34, 12).translate(0, 0.17, 0), 0.32],
  [new CylinderGeometry(0.9, 0.98, 0.1, 12).translate(0, 0.05, 0), 0.18],
  [new TorusGeometry(0.66, 0.035, 6, 36).rotateX(QUARTER).translate(0, 0.33, 0), "lamp"],
);
const head = assemble(
  [new CylinderGeometry(0.44, 0.54, 0.2, 10).translate(0, 0.1, 0), 0.22],
  [new BoxGeometry(0.78, 0.4, 0.86).translate(0, 0.36, -0.1), 0.6],
  [new BoxGeometry(0.5, 0.12, 0.6).translate(0, 0.6, -0.16), 0.45],
  [new BoxGeometry(0.09, 0.05, 0.62).translate(0, 0.68, -0.16), "lamp"],
  [new BoxGeometry(0.06, 0.18, 0.5).translate(0.42, 0.36, -0.1), "lamp"],
  [new BoxGeometry(0.06, 0.18, 0.5).translate(-0.42, 0.36, -0.1), "lamp"],
);
/** From the axis on which they rise. */
const barrels = assemble(
  ...[-0.2, 0.2].flatMap((x) => [
    [new CylinderGeometry(0.07, 0.085, 1.2, 8).rotateX(QUARTER).translate(x, 0, 0.7), 0.28] as const,
    [new CylinderGeometry(0.11, 0.11, 0.22, 8).rotateX(QUARTER).translate(x, 0, 1.18), 0.16] as const,
    [new TorusGeometry(0.1, 0.025, 6, 16).translate(x, 0, 1.3), "lamp"] as const,
  ]),
);

const metal = machineMaterial();
const feet = new BodyBatch("turretFeet", foot, metal, MOST_TURRETS);
const heads = new BodyBatch("turretHeads", head, metal, MOST_TURRETS);
const guns = new BodyBatch("turretBarrels", barrels, metal, MOST_TURRETS);

/** Heights over the foot at which the head turns and the barrels rise. */
const NECK = 0.34;
const AXIS = 0.74;
const MUZZLE = 1.35;
const KICK = 0.16;

/** Upgraded turrets are larger. */
const sizeOf = (level: number) => 1.25 * (1 + 0.1 * Math.min(2, Math.floor(Math.max(1, level) / 2)));

const place = new Vector3();
const turn = new Quaternion();
const attitude = new Euler(0, 0, 0, "YXZ");
const size = new Vector3();
const body = new Matrix4();

/** The mouth of the barrel whose turn it is. The vector holds until the next call. */
export function muzzleOf({ foot, yaw, pitch, fired }: DeckTurret): Vector3 {
  const scale = sizeOf(getWarUpgradeLevel("turret"));
  place
    .set(fired % 2 ? 0.2 : -0.2, 0, MUZZLE)
    .multiplyScalar(scale)
    .applyEuler(attitude.set(-pitch, yaw, 0));
  place.add(foot).y += AXIS * scale;
  return place;
}

before("drawScene", "turret-looks", () => {
  const { turrets } = defenseState;
  if (turrets.length === 0) return;
  const scale = sizeOf(getWarUpgradeLevel("turret"));
  size.setScalar(scale);
  for (const { foot, yaw, pitch, recoil } of turrets) {
    feet.write(body.compose(foot, turn.identity(), size), LAMP);
    turn.setFromEuler(attitude.set(0, yaw, 0));
    place.copy(foot).y += NECK * scale;
    heads.write(body.compose(place, turn, size), LAMP);
    turn.setFromEuler(attitude.set(-pitch, yaw, 0));
    place
      .set(0, 0, -KICK * recoil * scale)
      .applyQuaternion(turn)
      .add(foot).y += AXIS * scale;
    guns.write(body.compose(place, turn, size), LAMP);
  }
  drawShots();
});
