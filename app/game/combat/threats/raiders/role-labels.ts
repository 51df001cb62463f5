/** Labels each raider with its role. Four roles also have a line of light that points ahead. */
import { AdditiveBlending, BoxGeometry, Mesh, MeshBasicMaterial, Sprite, SpriteMaterial } from "three";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { after } from "../../../core/operations";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { linearColor } from "../../../core/scene/linear-colour";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { gameplay } from "../../../core/state/settings";
import { ENEMY_ROLE_MODELS, type EnemyRole, type Wave } from "../../../core/tables";
import { getOrCreate } from "../../../core/values/maps";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { fadeOverShip } from "../../../engine/effects/ship-fade";
import { keepAlive } from "../../../engine/scene/shared-resources";
import { layOutNames, showName } from "./name-layout";
import { createNameTexture } from "./name-texture";

/**
 * Both fields start out empty: the label is attached after the spawn, the line only on the first
 * frame that needs it. Bosses get neither here.
 */
declare module "../../../core/state/records" {
  interface EnemyRecord {
    v32RoleLabel?: Sprite;
    v32RoleLine?: Mesh;
  }
}

/** The label colour of roles without a line. */
const DEFAULT_COLOR = 0xeaf8ff;

/** The labels' opacity while a boss is present, so that they don't distract from it. */
const OPACITY_BESIDE_BOSS = 0.5;

/** A label's height above its ship. */
const HEIGHT = 1;
/** A label's size. Anything smaller would be unreadable. */
const SIZE = { width: 2.3, height: 0.575 };
/**
 * At scale 1 the line covers z from -0.4 to 3.8, because it reaches 2.1 to each side of its middle
 * at 1.7.
 */
const LINE_LENGTH = 4.2;
/** The distance from the ship to the line's middle. */
const LINE_OFFSET = 1.7;
/** Some ships pulse in width by this share. */
const PULSE = 0.0019;

/**
 * One material for each role, shared by its raiders, so a change to it shows on each of them.
 */
const labels = new Map<string, SpriteMaterial>();
const lines = new Map<string, MeshBasicMaterial>();

/**
 * A role with a line uses `nameColor`, then `accent`, then the default. Without a line, both
 * settings are ignored.
 */
function colorOf(role: EnemyRole): number {
  const { line, accent = DEFAULT_COLOR, nameColor = accent } = ENEMY_ROLE_MODELS[role];
  return line ? nameColor : DEFAULT_COLOR;
}

/** The value of a pulsing property at a time. */
const valueAt = (now: number, [min, amplitude = 0, speed = 0]: Wave) =>
  min + amplitude * Math.abs(Math.sin(speed * now));

/**
 * The name is drawn into a texture only on the first request for a role. Without the depth test,
 * hulls in front don't hide the label.
 */
function labelMaterial(role: EnemyRole): SpriteMaterial {
  return getOrCreate(labels, role, () => {
    const map = createNameTexture(role, colorOf(role), [256, 64], [700, 38]);
    return keepAlive(fadeOverShip(new SpriteMaterial({ map, depthWrite: false, depthTest: false })));
  });
}

function lineMaterial(role: EnemyRole): MeshBasicMaterial {
  return getOrCreate(lines, role, () => {
    const color = linearColor(colorOf(role));
    return keepAlive(
      new MeshBasicMaterial({ color, transparent: true, depthWrite: false, blending: AdditiveBlending }),
    );
  });
}

export function createRoleLabel(role: EnemyRole): Sprite {
  const label = new Sprite(labelMaterial(role));
  label.name = "v32EnemyRoleLabel";
  label.scale.set(SIZE.width, SIZE.height, 1);
  label.position.y = HEIGHT;
  label.renderOrder = DRAW_ORDER.name;
  return label;
}

after("spawnEnemyShip", "role-labels", (raider) => {
  if (!raider || raider.isBoss || raider.v32RoleLabel) return;
  raider.v32RoleLabel = createRoleLabel(raider.role);
  // As a child of the ship, the label moves along with it, and its position is relative to the
  // ship.
  raider.mesh.add(raider.v32RoleLabel);
});

on("runFrame", (now, frameScale) => {
  layOutNames(frameScale);
  const opacity = run.enemies.some(({ isBoss }) => isBoss) ? OPACITY_BESIDE_BOSS : 1;
  for (const enemy of run.enemies) {
    if (enemy.isBoss) continue;
    if (enemy.v32RoleLabel) updateLabel(enemy, enemy.v32RoleLabel, opacity, now);
    updateLine(enemy, now, frameScale);
  }
});

function updateLabel(enemy: EnemyRecord, label: Sprite, opacity: number, now: number): void {
  // The player has to find the boss's shield drones.
  label.material.opacity = enemy.__shieldFor ? 1 : opacity;
  showName(enemy, label, SIZE.height);
  // `&&=` can only hide the label, so this has to come after `showName` and can't bring back a
  // label that is already hidden.
  label.visible &&= gameplay.enemyRoleVfx && isPlaying() && enemy.arrivesAt === 0;
  // Sways between 0.95 and 1.05. The orbit angle shifts the wave, so ships at different angles
  // don't bob in unison.
  label.position.y = HEIGHT + 0.05 * Math.sin(0.003 * now + enemy.orbitAngle);
}

function updateLine(enemy: EnemyRecord, now: number, frameScale: number): void {
  // Comes before the early return, which would otherwise leave an existing line visible after the
  // effect is switched off.
  if (enemy.v32RoleLine) enemy.v32RoleLine.visible = gameplay.enemyRoleVfx;
  const { line, pulsates } = ENEMY_ROLE_MODELS[enemy.role];
  if (!line || !gameplay.enemyRoleVfx) return;
  enemy.v32RoleLine ??= createLine(enemy);
  // Stretches the line about its middle: a value of 0.5 makes it cover z from 0.65 to 2.75, so
  // both ends move.
  enemy.v32RoleLine.scale.z = valueAt(now, line.length);
  enemy.v32RoleLine.rotation.z += (line.turn ?? 0) * frameScale;
  // The material is shared, but the value depends only on the role and the time, so raiders of one
  // role write the same number.
  (enemy.v32RoleLine.material as MeshBasicMaterial).opacity = valueAt(now, line.opacity);
  if (pulsates) enemy.mesh.userData.look.scale.x = 1 - PULSE * Math.cos(0.004 * now);
}

/**
 * Roles share one geometry under the same key, so a line's length has to be changed by its scale,
 * not in the geometry.
 */
function createLine({ mesh, role }: EnemyRecord): Mesh {
  const shape = getProjectileFxGeometry("raider line", () => new BoxGeometry(0.035, 0.035, LINE_LENGTH));
  const line = new Mesh(shape, lineMaterial(role));
  line.name = "v32EnemyRoleLine";
  line.position.z = LINE_OFFSET;
  mesh.add(line);
  return line;
}
