/** How abilities pick their targets and damage them. */
import type { Vector3 } from "three";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { hurtThreat, isAlive, type Threat } from "../threats/threats";

/** Reaches every meteor in play. */
export const SKY_RANGE = 34;
/** Damage factors on bosses, and on mines in a blast. */
const BOSS_SHARE = 0.7;
const MINE_SHARE = 0.75;
/** Height of the ship's centre above its position on the deck. */
const CENTRE_HEIGHT = 1.1;

/** The ship's centre, from which abilities measure distances. */
export function playerPos(): Vector3 {
  const centre = stage.player.position.clone();
  centre.y += CENTRE_HEIGHT;
  return centre;
}

/** A value that grows with the sector. */
export const scaled = (first: number, growth: number) => first + growth * run.levelIndex;

/** Everything that can be hit: meteors first, then enemy ships that have arrived. */
export function threats(): Threat[] {
  return [...run.obstacles, ...run.enemies].filter(isAlive);
}

/** The threats closest to a point, closest first. Ties keep the order of `among`. */
export function nearest(from: Vector3, reach: number, count: number, among: readonly Threat[] = threats()): Threat[] {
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

/** Damages all threats and mines within a radius. */
export function hitArea(centre: Vector3, radius: number, amount: number, color: number, bossShare = BOSS_SHARE): void {
  const isNear = ({ mesh, radius: own }: { mesh: Threat["mesh"]; radius: number }) =>
    mesh.position.distanceTo(centre) <= radius + own;
  for (const threat of threats().filter(isNear)) hit(threat, amount, color, bossShare);
  for (const mine of run.groundHazards.filter(isNear)) ops.damageGroundMine(mine, amount * MINE_SHARE, color);
}
