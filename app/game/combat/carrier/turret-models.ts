/** Draws the deck turrets. They use the ships' turret models: alternately a Pulse Blaster and a Spark Gatling. */
import { CylinderGeometry, type Group, Matrix4, TorusGeometry, Vector3 } from "three";
import { on } from "../../core/moments";
import { linearColor } from "../../core/scene/linear-colour";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { disposeObject3D } from "../../engine/scene/disposal";
import { type DeckTurret, defenseState, MAX_TURRETS } from "./defense-state";
import { assemble, machineMaterial } from "./machine-parts";
import { drawShots } from "./turret-shots";
import { getWarUpgradeLevel } from "./upgrades";

const LAMP = linearColor(0x49f5ff);
const BASE_HEIGHT = 0.34;
/** Scale compared to the turrets of ships. */
const SIZE = 1.5;
const RECOIL_DISTANCE = 0.07;

const base = assemble(
  [new CylinderGeometry(0.62, 0.78, BASE_HEIGHT, 24).translate(0, BASE_HEIGHT / 2, 0), 0.32],
  [new TorusGeometry(0.66, 0.035, 6, 36).rotateX(Math.PI / 2).translate(0, 0.3, 0), "lamp"],
);
const bases = new MeshBatch("turretFeet", base, machineMaterial(), MAX_TURRETS);

/** The parts of a turret model that are needed to aim and fire it (`userData.turret`). */
interface Gun {
  tier: number;
  head: Group;
  barrel: Group;
  muzzles: Vector3[];
}

const gunOf = (model: Group): Gun => model.userData.turret;

/** The models by corner. Corners without a turret have a hidden model, or none yet. */
const guns: Group[] = [];

/** The model at a corner, rebuilt if the upgrade's level has changed its tier. */
function gunAt(corner: number): Group {
  const tier = Math.min(2, Math.floor(getWarUpgradeLevel("turret") / 2));
  const old = guns[corner];
  if (old && gunOf(old).tier === tier) return old;
  if (old) {
    old.removeFromParent();
    disposeObject3D(old);
  }
  const { buildTurret } = services.VirizaShipModels as NonNullable<typeof services.VirizaShipModels>;
  const gun = buildTurret(corner % 2 ? "spark" : "pulse", tier);
  gun.scale.multiplyScalar(SIZE);
  gun.visible = false;
  stage.scene.add(gun);
  guns[corner] = gun;
  return gun;
}

// Build the models before the run starts, but only for players who own turrets: new players shouldn't have to wait.
on("ready", () => {
  if (getWarUpgradeLevel("turret") > 0) for (let corner = 0; corner < MAX_TURRETS; corner++) gunAt(corner);
});

function pose({ corner, position, yaw, pitch, recoil }: DeckTurret): Gun {
  const model = gunAt(corner);
  const gun = gunOf(model);
  model.position.copy(position).y += BASE_HEIGHT;
  gun.head.rotation.set(-pitch, yaw, 0, "YXZ");
  gun.barrel.position.z = -RECOIL_DISTANCE * recoil;
  return gun;
}

const muzzle = new Vector3();

/** World position of the barrel that fires next. The vector is reused by the next call. */
export function muzzlePosition(turret: DeckTurret): Vector3 {
  const { head, muzzles } = pose(turret);
  head.updateWorldMatrix(true, false);
  return head.localToWorld(muzzle.copy(muzzles[turret.fired % muzzles.length] as Vector3));
}

const matrix = new Matrix4();

on("draw", () => {
  const { turrets } = defenseState;
  for (const turret of turrets) {
    pose(turret);
    bases.write(matrix.setPosition(turret.position), LAMP);
  }
  for (const [corner, gun] of guns.entries()) gun.visible = corner < turrets.length;
  drawShots();
});
