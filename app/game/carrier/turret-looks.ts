/** What the deck's turrets look like: each foot carries a gun as ships do, a Pulse Blaster and a Spark Gatling by turns. */
import { CylinderGeometry, type Group, Matrix4, Mesh, TorusGeometry, Vector3 } from "three";
import { lightOf } from "../core/light-colour";
import { before } from "../core/operations";
import { services } from "../core/services";
import { BodyBatch } from "../effects/body-batch";
import { type DeckTurret, defenseState, MOST_TURRETS } from "./defense-run";
import { assemble, machineMaterial } from "./machine-parts";
import { drawShots } from "./turret-shots";
import { getWarUpgradeLevel } from "./upgrades";

const LAMP = lightOf(0x49f5ff);
const FOOT_HEIGHT = 0.34;
/** Guns on the deck are so much larger than those on ships. */
const SIZE = 1.5;
const KICK = 0.07;

const foot = assemble(
  [new CylinderGeometry(0.62, 0.78, FOOT_HEIGHT, 24).translate(0, FOOT_HEIGHT / 2, 0), 0.32],
  [new TorusGeometry(0.66, 0.035, 6, 36).rotateX(Math.PI / 2).translate(0, 0.3, 0), "lamp"],
);
const feet = new BodyBatch("turretFeet", foot, machineMaterial(), MOST_TURRETS);

interface Gun {
  /** It takes the pose of one turret after another. */
  model: Group;
  parts: (readonly [Mesh, BodyBatch])[];
}

/** By weapon and tier. */
let guns: Gun[][] = [];

// The batches come into the scene with all others, and have their shaders before a run.
before("init", "turret-looks", () => {
  guns = ["pulse", "spark"].map((weapon) => [0, 1, 2].map((tier) => prepareGun(weapon, tier)));
});

function prepareGun(weapon: string, tier: number): Gun {
  const { buildTurret } = services.VirizaShipModels as NonNullable<typeof services.VirizaShipModels>;
  const model = buildTurret(weapon, tier);
  model.scale.multiplyScalar(SIZE);
  const parts: Gun["parts"] = [];
  model.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    parts.push([node, new BodyBatch("turretGuns", node.geometry, node.material, MOST_TURRETS / 2)]);
  });
  return { model, parts };
}

/** The gun of a turret, as the carrier's upgrade has it, turned to where it points. */
function pose({ corner, foot, yaw, pitch, recoil }: DeckTurret): Gun {
  const tier = Math.min(2, Math.floor(getWarUpgradeLevel("turret") / 2));
  const gun = guns[corner % 2]?.[tier] as Gun;
  const { head, barrel } = gun.model.userData.turret;
  gun.model.position.copy(foot).y += FOOT_HEIGHT;
  head.rotation.set(-pitch, yaw, 0, "YXZ");
  barrel.position.z = -KICK * recoil;
  gun.model.updateMatrixWorld();
  return gun;
}

const mouth = new Vector3();

/** The mouth of the barrel whose turn it is. The vector holds until the next call. */
export function muzzleOf(turret: DeckTurret): Vector3 {
  const { head, muzzles } = pose(turret).model.userData.turret;
  return head.localToWorld(mouth.copy(muzzles[turret.fired % muzzles.length]));
}

const place = new Matrix4();

before("drawScene", "turret-looks", () => {
  for (const turret of defenseState.turrets) {
    feet.write(place.setPosition(turret.foot), LAMP);
    for (const [part, batch] of pose(turret).parts) batch.write(part.matrixWorld);
  }
  drawShots();
});
