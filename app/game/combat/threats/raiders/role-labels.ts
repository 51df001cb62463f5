/** Over each raider stands its role, and four of them show by a line of light where they are heading. */
import { AdditiveBlending, BoxGeometry, Mesh, MeshBasicMaterial, Sprite, SpriteMaterial } from "three";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { after } from "../../../core/operations";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { lightOf } from "../../../core/scene/light-colour";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { gameplay } from "../../../core/state/settings";
import { ENEMY_ROLE_MODELS, type EnemyRole, type Swing } from "../../../core/tables";
import { givingWay } from "../../../engine/effects/clear-view";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-looks";
import { keepAlive } from "../../../engine/scene/shared-marks";
import { giveNamesRoom, showName } from "./name-room";
import { nameSign } from "./name-sign";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    v32RoleLabel?: Sprite;
    v32RoleLine?: Mesh;
  }
}

/** Colour of the labels of roles that show no line. */
const PLAIN = 0xeaf8ff;

/** Opacity of the labels while a boss is there, to which all eyes should go. */
const BESIDE_BOSS = 0.5;

/** Of a label over its ship's middle. */
const HEIGHT = 1;
/** A label's own size. Any smaller, nobody could read it. */
const SIZE = { width: 2.3, height: 0.575 };
const LINE_LENGTH = 4.2;
/** Distance of its middle ahead of the ship. */
const LINE_AHEAD = 1.7;
/** Share of its width by which a ship breathes. */
const BREATH = 0.0019;

const labels = new Map<string, SpriteMaterial>();
const lines = new Map<string, MeshBasicMaterial>();

function colorOf(role: EnemyRole): number {
  const { line, accent = PLAIN, nameColor = accent } = ENEMY_ROLE_MODELS[role];
  return line ? nameColor : PLAIN;
}

const at = (now: number, [least, gain = 0, pace = 0]: Swing) => least + gain * Math.abs(Math.sin(pace * now));

function labelMaterial(role: EnemyRole): SpriteMaterial {
  let material = labels.get(role);
  if (!material) {
    const map = nameSign(role, colorOf(role), [256, 64], [700, 38]);
    material = keepAlive(givingWay(new SpriteMaterial({ map, depthWrite: false, depthTest: false })));
    labels.set(role, material);
  }
  return material;
}

function lineMaterial(role: EnemyRole): MeshBasicMaterial {
  let material = lines.get(role);
  if (!material) {
    const color = lightOf(colorOf(role));
    material = keepAlive(
      new MeshBasicMaterial({ color, transparent: true, depthWrite: false, blending: AdditiveBlending }),
    );
    lines.set(role, material);
  }
  return material;
}

export function roleLabel(role: EnemyRole): Sprite {
  const label = new Sprite(labelMaterial(role));
  label.name = "v32EnemyRoleLabel";
  label.scale.set(SIZE.width, SIZE.height, 1);
  label.position.y = HEIGHT;
  label.renderOrder = DRAW_ORDER.name;
  return label;
}

after("spawnEnemyShip", "role-labels", (raider) => {
  if (!raider || raider.isBoss || raider.v32RoleLabel) return;
  raider.v32RoleLabel = roleLabel(raider.role);
  raider.mesh.add(raider.v32RoleLabel);
});

on("runFrame", (now, frameScale) => {
  giveNamesRoom(frameScale);
  const opacity = run.enemies.some(({ isBoss }) => isBoss) ? BESIDE_BOSS : 1;
  for (const enemy of run.enemies) {
    if (enemy.isBoss) continue;
    const label = enemy.v32RoleLabel;
    if (label) {
      // Its drones are what the pilot has to find.
      label.material.opacity = enemy.__shieldFor ? 1 : opacity;
      showName(enemy, label, SIZE.height);
      label.visible &&= gameplay.enemyRoleVfx && isPlaying() && enemy.arrivesAt === 0;
      label.position.y = HEIGHT + 0.05 * Math.sin(0.003 * now + enemy.orbitAngle);
    }
    if (enemy.v32RoleLine) enemy.v32RoleLine.visible = gameplay.enemyRoleVfx;
    const { line, breathes } = ENEMY_ROLE_MODELS[enemy.role];
    if (!line || !gameplay.enemyRoleVfx) continue;
    enemy.v32RoleLine ??= createLine(enemy);
    enemy.v32RoleLine.scale.z = at(now, line.length);
    enemy.v32RoleLine.rotation.z += (line.turn ?? 0) * frameScale;
    (enemy.v32RoleLine.material as MeshBasicMaterial).opacity = at(now, line.opacity);
    if (breathes) enemy.mesh.userData.look.scale.x = 1 - BREATH * Math.cos(0.004 * now);
  }
});

function createLine({ mesh, role }: EnemyRecord): Mesh {
  const shape = getProjectileFxGeometry("raider line", () => new BoxGeometry(0.035, 0.035, LINE_LENGTH));
  const line = new Mesh(shape, lineMaterial(role));
  line.name = "v32EnemyRoleLine";
  line.position.z = LINE_AHEAD;
  mesh.add(line);
  return line;
}
