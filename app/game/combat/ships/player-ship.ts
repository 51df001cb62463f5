/**
 * The player's ship: `stage.player` is the group that moves and turns over the deck, and `playerHull` is the visible
 * hull in it. Collisions use the group's position, never the hull's.
 */

import { Group, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroRow } from "../../core/tables";
import { retireGameObject } from "../../engine/scene/disposal";
import { buildClassicRig } from "./classic-rig";
import { SHIPS } from "./designs";
import { ENHANCED_HULL_SCALE, hasEnhancedVisuals } from "./enhanced-visuals";
import { createShip, liveShips, SHIP_DISPLAY_SCALE } from "./friendly-ship";
import { addRim } from "./rim-light";
import { paintShip } from "./ship-colours";
import { type ShipTemplate, tryShipTemplate } from "./ship-template";
import { mountTurret } from "./turret";

/** How much larger the ship is drawn than its hit radius. */
const COMBAT_SCALE = 1.6;
/** The ship's position outside a run. */
const IDLE_POSITION = new Vector3(0, 0.08, 0);

// The desktop shell's self-check lists the installed visuals by markers like this one.
Object.assign(globalThis, { __virizaV46CombatShipScale: "v46-combat-ship-visual-scale" });

/** The hull of the player's ship; null while the fallback ship (classic-rig.ts) is shown. */
export let playerHull: Group | null = null;

/** Whether the player's ship already has the hull of the selected hero. */
export function hasChosenHull(): boolean {
  return playerHull !== null && stage.player?.userData.hdShipHero === getHero().id;
}

/** Rebuilds the player's ship with the selected hero's hull. */
export function createPlayer(): void {
  const position = run.gameRunning && stage.player ? stage.player.position : IDLE_POSITION;
  const hero = getHero();
  const player = new Group();
  player.scale.setScalar(COMBAT_SCALE);
  // Effects that are attached to the ship sit at this height.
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
  replacePlayer(player, position);
  emit("shipBuilt");
}

function createPlayerHull(hero: HeroRow): Group | null {
  const template = tryShipTemplate(hero.id);
  if (!template) return null;
  const engineColor = unpaintedEngineColor(hero, template);
  const width = SHIPS[hero.id].width ?? 2.6 * hero.radius;
  const size = width * SHIP_DISPLAY_SCALE * (hasEnhancedVisuals ? ENHANCED_HULL_SCALE : 1);
  const hull = createShip(template, size, engineColor);
  Object.assign(hull.userData, { hdPlayerShip: true, hdTemplate: template, engineColor });
  const reactors = liveShips.get(hull);
  if (reactors) reactors.isPlayer = true;
  mountTurret(hull);
  if (hasEnhancedVisuals) addRim(hull);
  return hull;
}

/** The engines' colour without the player's paint: that of the equipped engine look, or the hull's own. */
export function unpaintedEngineColor({ id }: HeroRow, template: ShipTemplate): number {
  const look = ops.getCosmetic();
  if (look.id !== "default") return look.color;
  return (hasEnhancedVisuals && SHIPS[id].enhancedEngineColor) || template.engineColor;
}

/** The last ship is kept until the next change: three.js would forget its shaders before the new one is drawn. */
let previous: Group | undefined;

function replacePlayer(player: Group, position: Vector3): void {
  player.position.copy(position);
  if (stage.player) {
    stage.scene.remove(stage.player);
    retireGameObject(previous);
    previous = stage.player;
  }
  stage.player = player;
  stage.scene.add(player);
}

/**
 * The menu's pages show the ship in full size, so the small one leaves the deck until the next run. The ending shows it
 * once more, and a newcomer sees it while the first run is being prepared.
 */
on("frame", () => {
  if (run.gameRunning || !run.menuOpen) return;
  const { classList } = document.documentElement;
  stage.player.visible = classList.contains("dv-ending") || classList.contains("dv-quickstart");
});
on("runStarted", () => {
  stage.player.visible = true;
});

/** Shows a newly bought or equipped look on the ship, but not in the middle of a run. */
export function refreshPlayerVisualForProgressChange(): void {
  if (!run.gameRunning) createPlayer();
}

exposeToConsole({ refreshPlayerVisualForProgressChange, createPlayer });
