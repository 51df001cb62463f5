/**
 * The model of a raider's shot. It is red like all enemy shots, so that players recognize the danger. Its white tip
 * glows in the colour of the raider's role.
 */
import { type BufferGeometry, CylinderGeometry, Group, Mesh, SphereGeometry } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { linearHex } from "../../../core/scene/linear-colour";
import type { EnemyRecord } from "../../../core/state/records";
import { ENEMY_ROLE_MODELS } from "../../../core/tables";
import { addSharedLook } from "../../../engine/effects/shared-look";
import {
  addProjectileHalo,
  getProjectileFxBasicMaterial,
  getProjectileFxGeometry,
} from "../../../engine/effects/shared-materials";
import { dangerGlow } from "../danger-colour";

const ball = (): BufferGeometry => new SphereGeometry(0.15, 14, 9).scale(1, 1, 1.5);
/**
 * The core's front lies at z = 0.18 + 0.09 = 0.27, beyond the shell's 0.15 * 1.5 = 0.225, so the
 * white tip sticks out of the shell.
 */
const core = (): BufferGeometry => new SphereGeometry(0.09, 12, 8).translate(0, 0, 0.18);
/**
 * The wide end faces forward and starts inside the shell. The tail spans z = 0.01 to -0.61 and
 * narrows to the rear.
 */
const tail = (): BufferGeometry =>
  new CylinderGeometry(0.06, 0.012, 0.62, 8).rotateX(Math.PI / 2).translate(0, 0, -0.3);

export function createBolt({ color, role }: EnemyRecord): Group {
  const danger = dangerGlow();
  // The key names each value that changes the look: the role picks the accent, the enemy's own
  // colour replaces a missing accent, and the danger colour paints the rest.
  return addSharedLook(new Group(), `bolt ${role} ${color} ${danger}`, (bolt) => {
    const add = (name: string, build: () => BufferGeometry, shade: number, opacity: number) => {
      const part = new Mesh(getProjectileFxGeometry(name, build), getProjectileFxBasicMaterial(shade, opacity));
      part.renderOrder = DRAW_ORDER.hostileShot;
      bolt.add(part);
    };
    add("enemyBoltShell", ball, danger, 1);
    add("enemyBoltCore", core, 0xffffff, 1);
    add("enemyBoltTail", tail, danger, 0.45);
    // Sits slightly forward, near the tip.
    addProjectileHalo(bolt, linearHex(ENEMY_ROLE_MODELS[role].accent ?? color), 0.34, 0.9).position.z = 0.08;
    addProjectileHalo(bolt, danger, 1.15, 0.9);
  });
}
