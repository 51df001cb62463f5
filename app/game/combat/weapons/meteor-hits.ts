/** What all effects of a hit on a meteor share: the shot's damage, the meteors round it, and how one is slowed. */
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Fall speed before the first hit that slowed it. */
    unslowedSpeed?: number;
  }
}

/** No slowing leaves less than this share of the speed that a meteor had. */
const LEAST_SPEED = 0.45;

/** A shot's damage to meteors. */
export const meteorDamage = (shot: PlayerProjectileRecord) => shot.virizaDamage || shot.damage;

/** Meteors that are closer than `reach` to the one that was hit, the nearest first. */
export function meteorsNear(hit: object & Pick<VirizaRecord, "mesh">, reach: number): VirizaRecord[] {
  const distance = ({ mesh }: VirizaRecord) => mesh.position.distanceToSquared(hit.mesh.position);
  return run.obstacles
    .filter((meteor) => meteor !== hit && meteor.health > 0 && distance(meteor) < reach * reach)
    .sort((a, b) => distance(a) - distance(b));
}

/** Slows a meteor's fall, to no less than a share of what it was. One that hangs still is let be. */
export function slowDown(meteor: VirizaRecord, factor: number, least = LEAST_SPEED): void {
  if (meteor.speed <= 0) return;
  meteor.unslowedSpeed ??= meteor.speed;
  const slowed = Math.max(meteor.unslowedSpeed * least, meteor.speed * factor);
  if (slowed < meteor.speed) meteor.speed = slowed;
}
