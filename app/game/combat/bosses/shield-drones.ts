/** Shield drones: two raiders that make their boss invulnerable until both are destroyed or the shield runs out. */
import { Vector3 } from "three";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { hitStop } from "../../engine/effects/heavy-impacts";
import { updateVirizaHealthBar } from "../threats/health-bar";
import { attackState, isLiveBoss } from "./attack-state";
import { addMat, attackClock, boom, dispose, G, group, mesh } from "./attacks/kit";

const COLOR = 0x5ad1ff;
const MAX_SHIELD_MS = 15_000;
/** Blocked hits light up the shield at most this often. */
const FLASH_GAP_MS = 120;
/** The player is reminded of the shield at most this often. */
const NOTICE_GAP_MS = 2500;
/** The drones' distance from the boss. */
const DRONE_OFFSET = 2.2;
const NOTICE_ID = "b2Shielded";
export const SHIELDED = "Boss shielded: destroy the shield drones first.";

const shielded: EnemyRecord[] = [];

/** Spawns a drone on one side of its boss. Returns an empty list if none can spawn. */
function spawnDrone(boss: EnemyRecord, side: -1 | 1): EnemyRecord[] {
  const drone = ops.spawnEnemyShip(clock.now(), false, "shield", { elite: false });
  if (!drone) return [];
  drone.__shieldFor = boss;
  drone.health = drone.maxHealth = Math.max(drone.maxHealth, 0.07 * boss.maxHealth);
  const { x, y, z } = boss.mesh.position;
  drone.mesh.position.set(x + side * DRONE_OFFSET, y - 0.4, z);
  updateVirizaHealthBar(drone);
  return [drone];
}

export function spawnShieldDrones(boss: EnemyRecord): void {
  const state = attackState(boss);
  state.drones = [...spawnDrone(boss, -1), ...spawnDrone(boss, 1)];
  if (state.drones.length === 0) return;
  state.noticeAt = attackClock.now; // the phase banner already says so
  state.shieldUntil = attackClock.now + MAX_SHIELD_MS;
  state.shell = mesh(G.shell(), addMat(COLOR, 0.18));
  state.shell.scale.setScalar(Math.max(1.4, 1.6 * boss.radius));
  state.links = state.drones.map(() => mesh(G.beamCore(), addMat(COLOR, 0.8)));
  group.add(state.shell, ...state.links);
  shielded.push(boss);
}

const isAlive = (drone: EnemyRecord) => drone.health > 0 && run.enemies.includes(drone);

/** Whether a boss is invulnerable. */
export function shieldActive({ __b2: state }: EnemyRecord): boolean {
  return state?.shell != null && attackClock.now < state.shieldUntil && state.drones.some(isAlive);
}

export const isAnyShieldUp = () => shielded.length > 0;

/** Updates all shields for one step. */
export function stepShields(): void {
  for (let i = shielded.length - 1; i >= 0; i--) {
    const boss = shielded[i] as EnemyRecord;
    if (!isLiveBoss(boss)) dropShield(boss);
    else if (shieldActive(boss)) animateShield(boss);
    else dropShield(boss, true);
  }
}

const X_AXIS = new Vector3(1, 0, 0);
const toDrone = new Vector3();

function animateShield(boss: EnemyRecord): void {
  const { shell, links, drones, blockAt } = attackState(boss);
  if (!shell) return;
  const { now } = attackClock;
  const { position } = boss.mesh;
  shell.position.copy(position);
  shell.rotation.y += 0.01;
  const flash = Math.max(0, 1 - (now - blockAt) / 200);
  shell.material.opacity = 0.14 + 0.05 * Math.sin(0.006 * now) + 0.3 * flash;
  for (const [i, link] of links.entries()) {
    const drone = drones[i] as EnemyRecord;
    link.visible = isAlive(drone);
    toDrone.subVectors(drone.mesh.position, position);
    link.position.copy(position);
    link.scale.x = toDrone.length();
    link.quaternion.setFromUnitVectors(X_AXIS, toDrone.normalize());
    link.material.opacity = 0.5 + 0.4 * Math.sin(0.02 * now + i);
  }
}

/** Removes a boss's shield. `broken` means that it was destroyed or ran out, and the player is told. */
function dropShield(boss: EnemyRecord, broken = false): void {
  const state = attackState(boss);
  const place = shielded.indexOf(boss);
  if (place >= 0) shielded.splice(place, 1);
  if (!state.shell) return;
  for (const part of [state.shell, ...state.links]) dispose(part);
  state.shell = null;
  state.links = [];
  ops.endNotices(NOTICE_ID);
  if (!broken) return;
  boom(boss.mesh.position, COLOR, 2);
  ops.showBanner({
    id: "b2Banner",
    about: "boss",
    kicker: "Shield down",
    title: "Hit the boss now!",
    color: "#5ad1ff",
    ms: 1600,
  });
  hitStop(90);
}

export function dropAllShields(): void {
  for (const boss of [...shielded]) dropShield(boss);
}

wrap("damageEnemy", "shield-drones", (next) => (enemy, damage, color, source) => {
  if (enemy.isBoss && shieldActive(enemy)) block(enemy);
  else next(enemy, damage, color, source);
});

function block(boss: EnemyRecord): void {
  const state = attackState(boss);
  const { now } = attackClock;
  if (now - state.blockAt <= FLASH_GAP_MS) return;
  state.blockAt = now;
  emitEnergyRing(boss.mesh.position, 0x9fe8ff, 1.2, 0.04);
  if (now - state.noticeAt <= NOTICE_GAP_MS) return;
  state.noticeAt = now;
  speak(SHIELDED, 1400);
  ops.showMegaToast(SHIELDED, "", { id: NOTICE_ID });
}
