/** What abilities aim at, and how they hurt it. */
import type { Vector3 } from "three";
import { define, ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { updateVirizaHealthBar } from "../threats/health-bar";
import { hurtThreat, isAlive, type Threat } from "../threats/threats";

declare module "../../core/operations" {
  interface Operations {
    /** An ability's hit on one meteor, criticals counted in. */
    damageViriza(meteor: VirizaRecord, amount: number, color: number): void;
  }
}

/** Farther than any meteor from the ship. */
export const SKY_RANGE = 34;
/** What reaches a boss of an ability's damage, and what a mine gets of a blast. */
const BOSS_SHARE = 0.7;
const MINE_SHARE = 0.75;
/** The ship's heart, from which abilities measure, over its place on the deck. */
const HEART = 1.1;

export function playerPos(): Vector3 {
  const heart = stage.player.position.clone();
  heart.y += HEART;
  return heart;
}

/** A strength that grows with the sector. */
export const scaled = (first: number, growth: number) => first + growth * run.levelIndex;

/** Meteors first, then ships that have arrived. */
export function threats(): Threat[] {
  return [...run.obstacles, ...run.enemies].filter(isAlive);
}

/** The threats nearest to a place, nearest first; of equally near ones, those that come first `among` them. */
export function nearest(
  from: Vector3,
  reach = Number.POSITIVE_INFINITY,
  count = 1,
  among: readonly Threat[] = threats(),
): Threat[] {
  return among
    .map((threat) => ({ threat, distance: threat.mesh.position.distanceTo(from) }))
    .filter(({ distance }) => distance <= reach)
    .sort((a, b) => a.distance - b.distance)
    .slice(0, count)
    .map(({ threat }) => threat);
}

export function hit(threat: Threat, amount: number, color: number, bossShare = BOSS_SHARE): void {
  hurtThreat(threat, amount, color, bossShare);
}

/** Hurts all threats and mines within a radius. */
export function hitArea(centre: Vector3, radius: number, amount: number, color: number, bossShare = BOSS_SHARE): void {
  const isNear = ({ mesh, radius: own }: { mesh: Threat["mesh"]; radius: number }) =>
    mesh.position.distanceTo(centre) <= radius + own;
  for (const threat of threats().filter(isNear)) hit(threat, amount, color, bossShare);
  for (const mine of run.groundHazards.filter(isNear)) ops.damageGroundMine(mine, amount * MINE_SHARE, color);
}

define("damageViriza", (meteor, amount, color) => {
  const result = ops.applyCombatDamage(meteor, amount, color, true);
  const { position } = meteor.mesh;
  meteor.health -= result.damage;
  ops.revealVirizaHealthBar(meteor, 1800);
  updateVirizaHealthBar(meteor);
  flashCombatTarget(meteor.mesh);
  ops.spawnFloatingDamageText(position, result.damage, result.critical, result.color);
  emitParticles(position, 7, result.color, true);
  emitGlowFlash(position, result.color, 0.48, 14);
  if (meteor.health <= 0) ops.destroyViriza(meteor, true);
});
