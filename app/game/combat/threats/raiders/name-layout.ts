/**
 * Decides which raiders show their name. Only the most important ones do, and names never overlap each other, the texts
 * next to the player's ship, that ship or a boss.
 */
import { Vector3 } from "three";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import {
  coversShip,
  createArea,
  type LabelArea,
  openNames,
  overlap,
  placeArea,
  popArea,
} from "../../../engine/effects/label-areas";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    nameSlot?: NameSlot;
  }
}

/** The area of a raider's name on the screen. */
interface NameSlot extends LabelArea {
  isShown: boolean;
  /** How far the name is open, 0 to 1. */
  openness: number;
}

const MAX_NAMES = 3;
/** Half the size of a name, and its height above the ship, in world units. */
const WIDTH = 1.55;
const HEIGHT = 0.55;
const OFFSET_Y = 1.5;
/** The share of the remaining way by which a name opens or closes in each step. It closes fast to make space. */
const OPENING = 0.2;
const CLOSING = 0.45;

const labelPosition = new Vector3();

/**
 * The lowest rank is shown first: the locked target, then a boss's shield drones, then the nearest raiders. Names that
 * are already open get a bonus, so that they don't flicker.
 */
function rankOf(enemy: EnemyRecord): number {
  if (enemy === run.lockedCombatTarget) return -2;
  if (enemy.__shieldFor) return -1;
  const distance = enemy.mesh.position.distanceToSquared(stage.player.position);
  return (enemy.nameSlot?.openness ?? 0) > 0.5 ? 0.5 * distance : distance;
}

function isFree(slot: NameSlot): boolean {
  if (coversShip(slot) || overlap(slot, popArea)) return false;
  for (const { nameSlot } of run.enemies) if (nameSlot?.isShown && overlap(slot, nameSlot)) return false;
  return true;
}

/** Chooses the names for the next frame, and opens and closes them smoothly. */
export function layOutNames(frameScale: number): void {
  for (const enemy of run.enemies) {
    if (enemy.isBoss) continue;
    enemy.nameSlot ??= { ...createArea(), isShown: false, openness: 0 };
    enemy.nameSlot.isShown = false;
    labelPosition.copy(enemy.mesh.position).y += OFFSET_Y;
    placeArea(enemy.nameSlot, labelPosition, WIDTH, HEIGHT);
  }
  for (let names = 0; names < MAX_NAMES; names++) {
    const next = nextName();
    if (!next) break;
    next.isShown = true;
  }
  const opening = 1 - (1 - OPENING) ** frameScale;
  const closing = 1 - (1 - CLOSING) ** frameScale;
  openNames.length = 0;
  for (const { nameSlot } of run.enemies) {
    if (!nameSlot) continue;
    nameSlot.openness += nameSlot.isShown ? (1 - nameSlot.openness) * opening : -nameSlot.openness * closing;
    if (nameSlot.isShown) openNames.push(nameSlot);
  }
}

/** The most important name that isn't shown yet and has enough space. */
function nextName(): NameSlot | undefined {
  let next: NameSlot | undefined;
  let lowestRank = Number.POSITIVE_INFINITY;
  for (const enemy of run.enemies) {
    const slot = enemy.nameSlot;
    if (!slot || slot.isShown || enemy.arrivesAt !== 0 || rankOf(enemy) >= lowestRank || !isFree(slot)) continue;
    next = slot;
    lowestRank = rankOf(enemy);
  }
  return next;
}

/** Applies a name's openness to its sprite: it opens and closes vertically. `height` is that of the open name. */
export function showName({ nameSlot }: EnemyRecord, name: { visible: boolean; scale: Vector3 }, height: number): void {
  const openness = nameSlot?.openness ?? 0;
  name.visible = openness > 0.05;
  name.scale.y = height * Math.max(0.05, openness);
}
