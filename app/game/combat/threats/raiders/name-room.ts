/** In a crowd only the raiders that matter most keep their names: none lies on another, nor on the pilot's own ship. */
import { Vector3 } from "three";
import { shipSeenAt } from "../../../core/scene/space";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    nameRoom?: NameRoom;
  }
}

/** Where a raider's names stand in the picture, from -1 to 1, half their size there, and the share of them that is shown. */
interface NameRoom {
  x: number;
  y: number;
  width: number;
  height: number;
  hasRoom: boolean;
  share: number;
}

/** Most raiders with a name at once. */
const MOST = 3;
/** Half the size of a raider's names, and their height over its middle, in units. */
const WIDTH = 1.55;
const HEIGHT = 0.55;
const OVER_SHIP = 1.5;
/** The share of its way that a name makes in a step as it opens or closes. */
const HASTE = 0.2;

const seen = new Vector3();
const newRoom = (): NameRoom => ({ x: 0, y: 0, width: 0, height: 0, hasRoom: false, share: 0 });
const ownShip = newRoom();

function find(room: NameRoom, { x, y, z }: Vector3, over: number): void {
  const { matrixWorldInverse, projectionMatrix } = stage.camera;
  seen.set(x, y + over, z).applyMatrix4(matrixWorldInverse);
  const distance = Math.max(0.1, -seen.z);
  room.width = (WIDTH * (projectionMatrix.elements[0] as number)) / distance;
  room.height = (HEIGHT * (projectionMatrix.elements[5] as number)) / distance;
  seen.applyMatrix4(projectionMatrix);
  room.x = seen.x;
  room.y = seen.y;
}

const overlap = (a: NameRoom, b: NameRoom) =>
  Math.abs(a.x - b.x) < a.width + b.width && Math.abs(a.y - b.y) < a.height + b.height;

/** The target's name comes first, then those of a boss's drones, then the nearest. Who has a name keeps it more easily. */
function rankOf(enemy: EnemyRecord): number {
  if (enemy === run.lockedCombatTarget) return -2;
  if (enemy.__shieldFor) return -1;
  const distance = enemy.mesh.position.distanceToSquared(stage.player.position);
  return (enemy.nameRoom?.share ?? 0) > 0.5 ? 0.5 * distance : distance;
}

function isFree(room: NameRoom): boolean {
  if (overlap(room, ownShip)) return false;
  for (const { nameRoom } of run.enemies) if (nameRoom?.hasRoom && overlap(room, nameRoom)) return false;
  return true;
}

/** Settles for the next picture whose names are read. */
export function giveNamesRoom(frameScale: number): void {
  find(ownShip, shipSeenAt(), 0);
  // The ship is narrower than a name.
  ownShip.width *= 0.6;
  for (const enemy of run.enemies) {
    if (enemy.isBoss) continue;
    enemy.nameRoom ??= newRoom();
    enemy.nameRoom.hasRoom = false;
    find(enemy.nameRoom, enemy.mesh.position, OVER_SHIP);
  }
  for (let names = 0; names < MOST; names++) {
    let first: NameRoom | undefined;
    let rank = Number.POSITIVE_INFINITY;
    for (const enemy of run.enemies) {
      const room = enemy.nameRoom;
      if (!room || room.hasRoom || enemy.arrivesAt !== 0 || rankOf(enemy) >= rank || !isFree(room)) continue;
      first = room;
      rank = rankOf(enemy);
    }
    if (!first) break;
    first.hasRoom = true;
  }
  const way = 1 - (1 - HASTE) ** frameScale;
  for (const { nameRoom } of run.enemies) {
    if (nameRoom) nameRoom.share += ((nameRoom.hasRoom ? 1 : 0) - nameRoom.share) * way;
  }
}

/** A name opens and closes like a shutter; `height` is that of the open one. */
export function showName({ nameRoom }: EnemyRecord, name: { visible: boolean; scale: Vector3 }, height: number): void {
  const share = nameRoom?.share ?? 0;
  name.visible = share > 0.05;
  name.scale.y = height * Math.max(0.05, share);
}
