/** Mines on the deck. Once armed they explode when the ship touches them. Shooting one damages everything around it. */

import type { Vector3Like } from "three";
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { hasArrived, visibleShipPosition } from "../../core/scene/space";
import { earnCoins } from "../../core/state/earnings";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { GroundHazardRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { sectorScoreMultiplier } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import { GROUND_HAZARD_SKINS } from "../../core/tables";
import { GROUND_HAZARD_SPAWN_RADIUS, MAX_MINES_PER_LEVEL } from "../../core/tables/constants";
import { random } from "../../core/values/random";
import { playGroundHazardImpact } from "../../engine/audio/mine-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { removeAndRetire } from "../../engine/scene/disposal";
import { dangerGlow } from "./danger-colour";
import { hurtViriza } from "./hurt-meteor";
import { createMineLook, type MineLook, type MineType } from "./mine-look";

/**
 * The `define` calls below supply these three operations, so a changed signature has to be changed
 * in both places.
 */
declare module "../../core/operations" {
  interface Operations {
    /** Spawns a mine and returns it, or undefined if the sector already had its maximum. */
    spawnGroundHazard(now: number): GroundHazardRecord | undefined;
    /** Damages a mine. At 0 health it explodes. */
    damageGroundMine(mine: GroundHazardRecord, damage: number, color: number): void;
    /** Blows up a mine. It pays if the player shot it. */
    detonateGroundMine(mine: GroundHazardRecord, triggeredByPlayer?: boolean): void;
  }
}

/** A new mine can't hurt the ship for this long. */
const ARMING_MS = 950;

/** Health and blast damage are pairs: the value in the first sector, and what each further sector adds. */
const MINES = {
  plasmaMine: { blastRadius: 2.35, health: [4, 0.45], blast: [6, 0.75], contact: 18 },
  gravitySaw: { blastRadius: 2.75, health: [5, 0.55], blast: [8, 0.95], contact: 22 },
} as const;

/**
 * `run.levelIndex` is 0 in the first sector. A plasma mine there has 4 health; at index 10 it has
 * 4 + 0.45 * 10 = 8.5.
 */
const inSector = ([first, growth]: readonly [number, number]) => first + growth * run.levelIndex;
/**
 * A type other than `gravitySaw` gets the plasma mine's values.
 */
const statsOf = ({ type }: GroundHazardRecord) => (type === "gravitySaw" ? MINES.gravitySaw : MINES.plasmaMine);

define("spawnGroundHazard", (now) => {
  // The limit counts mines laid, not mines still on the deck: an exploded mine doesn't make room
  // for another. The check comes first, so a refused spawn uses up no random numbers.
  if (run.levelMinesSpawned >= MAX_MINES_PER_LEVEL) return undefined;
  const type: MineType = random() < 0.55 ? "plasmaMine" : "gravitySaw";
  const { x, z } = ops.randomPointInCircle(GROUND_HAZARD_SPAWN_RADIUS - 0.9);
  const color = dangerGlow();
  const mesh = createMineLook(type, color);
  mesh.position.set(x, 0.16, z);
  stage.scene.add(mesh);
  drawInBatch(mesh);
  emitMineSpawnEffect(mesh.position, color);

  // Health is fixed when the mine is laid, whereas the blast damage is only worked out when it
  // explodes.
  const health = inSector(MINES[type].health);
  const mine: GroundHazardRecord = {
    mesh,
    type,
    radius: GROUND_HAZARD_SKINS[type].radius,
    health,
    maxHealth: health,
    armedAt: now + ARMING_MS,
    blastRadius: MINES[type].blastRadius,
    color,
    bornAt: now,
  };
  run.groundHazards.push(mine);
  run.levelMinesSpawned++;
  return mine;
});

/**
 * Only x and z are taken from the position. The heights are fixed, slightly above the deck.
 */
function emitMineSpawnEffect({ x, z }: Vector3Like, color: number): void {
  emitEnergyRing({ x, y: 0.18, z }, color, 0.28, 0.035);
  emitGlowFlash({ x, y: 0.42, z }, color, 0.55, 18);
  emitParticles({ x, y: 0.28, z }, 10, color, true);
}

/**
 * One step for the mines: animates each one, then lets an armed one go off if the ship touches it.
 * The ship can set off several mines in the same step.
 */
export function updateGroundHazards(): void {
  const now = clock.now();
  const list = run.groundHazards;
  // Removing a mine replaces `run.groundHazards` with a filtered copy, so `list` keeps its order
  // and no index shifts during the loop. Spawning pushes onto the array in place; with the count
  // fixed here, a mine added meanwhile waits for the next step.
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const mine = list[i] as GroundHazardRecord;
    // An earlier mine may have ended the run, which removes all mines.
    if (run.groundHazards !== list && !run.groundHazards.includes(mine)) continue;
    const isArmed = now >= mine.armedAt;
    animate(mine, isArmed, now);
    if (isArmed && touchesShip(mine)) hitShip(mine);
  }
}

/**
 * The spin advances by a fixed amount per call, while the pulse follows the clock. Adding the
 * mine's x puts mines at different places out of step. The glow tells the player whether a mine is
 * armed: its opacity swings between 0.2 and 0.36 before, and between 0.6 and 1 afterwards.
 */
function animate({ mesh, type }: GroundHazardRecord, isArmed: boolean, now: number): void {
  const look = mesh.userData.mine as MineLook | undefined;
  if (!look) return;
  mesh.rotation.y += type === "gravitySaw" ? 0.008 : 0.006;
  const pulse = Math.abs(Math.sin(now * 0.006 + mesh.position.x));
  look.glow.opacity = isArmed ? 0.6 + 0.4 * pulse : 0.2 + 0.16 * pulse;
}

/**
 * Height is ignored: the mine lies at 0.16, and the ship sets it off by flying over it.
 */
function touchesShip(mine: GroundHazardRecord): boolean {
  const { x, z } = mine.mesh.position;
  const ship = stage.player.position;
  return Math.hypot(x - ship.x, z - ship.z) < mine.radius + getPlayerHitRadius();
}

/** The mine explodes even if the ship blocks the hit. */
function hitShip(mine: GroundHazardRecord): void {
  emitParticles(visibleShipPosition(), 34, mine.color);
  shakeCamera(0.32);
  playGroundHazardImpact(mine.type, 0.9);
  // Contact damage is a flat 18 or 22 and doesn't grow with the sector, unlike the blast that
  // follows.
  ops.applyPlayerDamage(statsOf(mine).contact, "Fixed mine detonated against your ship.", mine);
  ops.detonateGroundMine(mine, false);
}

// Health may drop below 0. An explosion from here counts as the player's, so it pays.
define("damageGroundMine", (mine, damage, color) => {
  mine.health -= damage;
  const { x, z } = mine.mesh.position;
  flashCombatTarget(mine.mesh);
  ops.spawnFloatingDamageText({ x, y: 0.65, z }, damage, false, color);
  emitParticles({ x, y: 0.35, z }, 5, color, true);
  emitGlowFlash({ x, y: 0.42, z }, color, 0.38, 12);
  if (mine.health <= 0) ops.detonateGroundMine(mine, true);
});

define("detonateGroundMine", (mine, triggeredByPlayer = false) => {
  const reach = mine.blastRadius ?? 2.4;
  const { x, z } = mine.mesh.position;
  // The mine leaves the list before its blast deals damage, so code that runs because of that
  // damage no longer finds it on the deck.
  removeGroundHazard(mine, true);
  emitEnergyRing({ x, y: 0.25, z }, mine.color, 0.28 * reach, 0.09);
  emitGlowFlash({ x, y: 0.55, z }, mine.color, 0.34 * reach, 22);
  shakeCamera(triggeredByPlayer ? 0.18 : 0.3);
  damageNearby(mine, reach, triggeredByPlayer);
  if (triggeredByPlayer) payForMine();
});

/**
 * The blast is equally strong throughout its reach, which is measured in three dimensions to the
 * target's edge: a plasma mine reaches a meteor of radius 1 up to 3.35 away. Meteors high above
 * the deck are therefore spared. Other mines aren't hit, so there is no chain reaction.
 */
function damageNearby(mine: GroundHazardRecord, reach: number, byPlayer: boolean): void {
  const damage = inSector(statsOf(mine).blast);
  const { position } = mine.mesh;
  for (const meteor of run.obstacles) {
    if (meteor.mesh.position.distanceTo(position) > reach + meteor.radius) continue;
    hurtViriza(meteor, damage, mine.color, 8, 1600, byPlayer);
  }
  // Destroying an enemy assigns a new array to `run.enemies`, so this loop goes on safely over the
  // old one. Enemies take 72 % of the blast: 4.32 of a plasma mine's 6 in the first sector.
  // `damageEnemy` isn't told who set off the mine, so an enemy that dies here counts as shot down
  // either way.
  for (const enemy of run.enemies) {
    if (!hasArrived(enemy) || enemy.mesh.position.distanceTo(position) > reach + enemy.radius) continue;
    ops.damageEnemy(enemy, 0.72 * damage, mine.color);
  }
}

function payForMine(): void {
  ops.addRunScore(5 * sectorScoreMultiplier());
  run.xpScore += 2;
  earnCoins(1);
  speak("Mine detonated: nearby threats took blast damage.", 1100);
}

/** Removes a mine or hazard from the deck, with a burst of particles and sound if `burst` is set. */
function removeGroundHazard(item: GroundHazardRecord, burst = false): void {
  // A mine that is already gone causes no second burst and isn't retired twice.
  if (!run.groundHazards.includes(item)) return;
  if (burst) {
    emitParticles(item.mesh.position, 18, item.color, true);
    playGroundHazardImpact(item.type, 0.55);
  }
  // This has to build a new array: `updateGroundHazards` may be walking the old one and compares
  // the two to notice removals.
  run.groundHazards = run.groundHazards.filter((other) => other !== item);
  removeAndRetire(item);
}

exposeToConsole({ emitMineSpawnEffect, updateGroundHazards, removeGroundHazard });
