/**
 * The pilot's ship: one group that moves and turns over the deck, and in it the
 * hull that is seen. Hits count by the group's place, never by the hull.
 */

import { Group, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroRow } from "../../core/tables";
import { retireGameObject } from "../../engine/scene/disposal";
import { buildClassicRig } from "./classic-rig";
import { FINE_SCALE, hasFineLooks } from "./fine-looks";
import { createShip, liveShips, SHIP_DISPLAY_SCALE } from "./own-ship";
import { addRim } from "./rim-light";
import { paintShip } from "./ship-colours";
import { type ShipTemplate, templateOf } from "./ship-template";
import { mountTurret } from "./turret";

/** The whole ship is drawn this much larger than its hit radius says. */
const COMBAT_SCALE = 1.6;
/** Dark hulls whose engines burn in a colour of their own with the fine looks. */
const SIGNATURES: Readonly<Record<string, number>> = { void: 0x2fe0c0, phantom: 0xff5a3c };
/** Where a ship rests outside a run. */
const REST = new Vector3(0, 0.08, 0);
/** Breadth of the hulls that are not 2.6 radii broad. */
const BREADTHS: Readonly<Record<string, number>> = { spark: 1.103, plasma: 1.357, phantom: 1.493 };

// The desktop shell's self-check lists the looks that are installed by words like this.
Object.assign(globalThis, { __virizaV46CombatShipScale: "v46-combat-ship-visual-scale" });

/** The hull that the pilot's ship wears; null while the plain rig stands in. */
export let playerHull: Group | null = null;

/** True when the pilot's ship wears the drawn hull of the chosen ship. */
export function wearsChosenHull(): boolean {
  return playerHull !== null && stage.player?.userData.hdShipHero === getHero().id;
}

/** Builds the pilot's ship anew: `stage.player` with the hull that the pilot flies. */
export function createPlayer(): void {
  const place = run.gameRunning && stage.player ? stage.player.position : null;
  const hero = getHero();
  const player = new Group();
  player.scale.setScalar(COMBAT_SCALE);
  // What hangs on the ship's body is at this height.
  stage.playerBody = new Group();
  stage.playerBody.position.y = hero.radius;
  player.add(stage.playerBody);

  playerHull = createPlayerHull(hero);
  if (playerHull) {
    player.add(playerHull);
    Object.assign(player.userData, { hdShipHero: hero.id, engineColor: playerHull.userData.engineColor });
  } else {
    player.add(buildClassicRig(hero, ops.getCosmetic()));
  }
  paintShip(player);
  replacePlayer(player, place);
  emit("shipBuilt");
}

function createPlayerHull(hero: HeroRow): Group | null {
  const template = templateOf(hero.id);
  if (!template) return null;
  const engineColor = ownEngineColor(hero, template);
  const size = (BREADTHS[hero.id] ?? 2.6 * hero.radius) * SHIP_DISPLAY_SCALE * (hasFineLooks ? FINE_SCALE : 1);
  const hull = createShip(template, size, engineColor);
  Object.assign(hull.userData, { hdPlayerShip: true, hdTemplate: template, engineColor });
  const reactors = liveShips.get(hull);
  if (reactors) reactors.own = true;
  mountTurret(hull);
  if (hasFineLooks) addRim(hull);
  return hull;
}

/** An engine look that was bought colours the engines, else the hull does. */
export function ownEngineColor({ id }: HeroRow, template: ShipTemplate): number {
  const look = ops.getCosmetic();
  if (look.id !== "default") return look.color;
  return (hasFineLooks && SIGNATURES[id]) || template.engineColor;
}

function replacePlayer(player: Group, place: Vector3 | null): void {
  player.position.copy(place ?? REST);
  if (stage.player) {
    stage.scene.remove(stage.player);
    retireGameObject(stage.player);
  }
  stage.player = player;
  stage.scene.add(player);
}

/** Shows a bought or chosen look on the ship; a run keeps the ship it began with. */
export function refreshPlayerVisualForProgressChange(): void {
  if (!run.gameRunning) createPlayer();
}

exposeToConsole({ refreshPlayerVisualForProgressChange, createPlayer });
