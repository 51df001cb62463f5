/** What the deck's turrets look like: each foot carries a gun as ships do, a Pulse Blaster and a Spark Gatling by turns. */
import { CylinderGeometry, type Group, Matrix4, TorusGeometry, Vector3 } from "three";
import { on } from "../../core/moments";
import { lightOf } from "../../core/scene/light-colour";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { BodyBatch } from "../../engine/effects/body-batch";
import { disposeObject3D } from "../../engine/scene/disposal";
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

/** By what a gun's model is aimed and fired. */
interface Gun {
  tier: number;
  head: Group;
  barrel: Group;
  muzzles: Vector3[];
}

const gunOf = (model: Group): Gun => model.userData.turret;

/** By corner; those that nobody has built yet are hidden. */
const guns: Group[] = [];

/** The gun of a corner, as the carrier's upgrade has it. */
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

// Who has turrets has them ready before a run; a newcomer's first flight does not wait for them.
on("ready", () => {
  if (getWarUpgradeLevel("turret") > 0) for (let corner = 0; corner < MOST_TURRETS; corner++) gunAt(corner);
});

/** Turns a turret's gun to where it points. */
function pose({ corner, foot, yaw, pitch, recoil }: DeckTurret): Gun {
  const model = gunAt(corner);
  const gun = gunOf(model);
  model.position.copy(foot).y += FOOT_HEIGHT;
  gun.head.rotation.set(-pitch, yaw, 0, "YXZ");
  gun.barrel.position.z = -KICK * recoil;
  return gun;
}

const mouth = new Vector3();

/** The mouth of the barrel whose turn it is. The vector holds until the next call. */
export function muzzleOf(turret: DeckTurret): Vector3 {
  const { head, muzzles } = pose(turret);
  head.updateWorldMatrix(true, false);
  return head.localToWorld(mouth.copy(muzzles[turret.fired % muzzles.length] as Vector3));
}

const place = new Matrix4();

on("draw", () => {
  const { turrets } = defenseState;
  for (const turret of turrets) {
    pose(turret);
    feet.write(place.setPosition(turret.foot), LAMP);
  }
  for (const [corner, gun] of guns.entries()) gun.visible = corner < turrets.length;
  drawShots();
});
