/** Helpers for effects of hits on meteors. */
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Its fall speed before it was first slowed. */
    unslowedSpeed?: number;
  }
}

/** Meteors are never slowed below this share of their original speed. */
const MIN_SPEED_SHARE = 0.45;

/** A shot's damage to meteors. */
export const meteorDamage = (shot: PlayerProjectileRecord) => shot.virizaDamage || shot.damage;

/** Meteors within a radius around the one that was hit, closest first. */
export function meteorsNear(hit: object & Pick<VirizaRecord, "mesh">, radius: number): VirizaRecord[] {
  const distance = ({ mesh }: VirizaRecord) => mesh.position.distanceToSquared(hit.mesh.position);
  return run.obstacles
    .filter((meteor) => meteor !== hit && meteor.health > 0 && distance(meteor) < radius * radius)
    .sort((a, b) => distance(a) - distance(b));
}

/** Slows a meteor's fall, but not below a share of its original speed. Meteors that don't fall are ignored. */
export function slowDown(meteor: VirizaRecord, factor: number, minShare = MIN_SPEED_SHARE): void {
  if (meteor.speed <= 0) return;
  meteor.unslowedSpeed ??= meteor.speed;
  const slowed = Math.max(meteor.unslowedSpeed * minShare, meteor.speed * factor);
  if (slowed < meteor.speed) meteor.speed = slowed;
}
