/** The health bar over a meteor or an enemy ship. */
import { Group, Mesh, MeshBasicMaterial, PlaneGeometry, Quaternion } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { linearHex } from "../../core/scene/linear-colour";
import { hasArrived } from "../../core/scene/space";
import type { CombatTarget } from "../../core/state/records";
import { stage } from "../../core/state/stage";
import { drawInBatch } from "../../engine/effects/shot-batch";

/** Beyond this distance from the camera only a boss shows its bar. */
const SIGHT = 12;

const level = new Quaternion();
const plane = new PlaneGeometry(1, 1);
plane.userData.keepAlive = true;
const background = barMaterial(0x120b0b, 0.78);
const [green, yellow, red] = [0x34d399, 0xffd34f, 0xff4d4d].map((color) => barMaterial(linearHex(color), 0.95));

/** All bars share these materials, so they must never be disposed. */
function barMaterial(color: number, opacity: number): MeshBasicMaterial {
  const material = new MeshBasicMaterial({ color, transparent: true, opacity, depthWrite: false });
  material.userData.keepAlive = true;
  return material;
}

/** Creates a health bar, a larger one for a boss. */
export function createVirizaHealthBar(isBoss: boolean): Group {
  const group = new Group();
  const fill = new Mesh(plane, green);
  fill.position.z = 0.01;
  group.add(new Mesh(plane, background), fill);
  group.scale.set(isBoss ? 1.6 : 0.92, isBoss ? 0.1 : 0.07, 1);
  drawInBatch(group);
  return group;
}

/** Shows a meteor's health bar for this many ms. Enemies and boss meteors are not affected. */
export function revealVirizaHealthBar(item: CombatTarget, duration = 1700): void {
  if (item.type === "viriza" && item.healthBar && !item.isBoss) item.healthBarVisibleUntil = clock.now() + duration;
}

/** Updates a health bar's fill and turns it to the camera. Only a boss's bar is visible from far away. */
export function updateVirizaHealthBar(item: CombatTarget): void {
  const bar = item.healthBar;
  if (!bar) return;
  bar.visible = hasArrived(item) && (item.isBoss || isInSight(item));
  if (!bar.visible) return;

  const ratio = Math.max(0, item.health / item.maxHealth);
  const fill = bar.children[1] as Mesh;
  fill.scale.x = ratio;
  fill.position.x = -(1 - ratio) / 2;
  fill.material = (item.isBoss || ratio <= 0.25 ? red : ratio <= 0.55 ? yellow : green) as MeshBasicMaterial;
  // Cancels the ship's own rotation, so the bar stays level on the screen.
  bar.quaternion.copy(level.copy(item.mesh.quaternion).invert().multiply(stage.camera.quaternion));
}

function isInSight(item: CombatTarget): boolean {
  if (item.type === "viriza" && clock.now() >= (item.healthBarVisibleUntil ?? 0)) return false;
  return item.mesh.position.distanceToSquared(stage.camera.position) <= SIGHT * SIGHT;
}

exposeToConsole({ createVirizaHealthBar, revealVirizaHealthBar, updateVirizaHealthBar });
