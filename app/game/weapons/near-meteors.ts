/** The meteors round a hit, for all that reaches further than the shot itself. */
import type { Vector3Like } from "three";
import type { VirizaRecord } from "../core/records";
import { run } from "../core/run";

/** Meteors that are closer than `reach` to what was hit, the nearest first; what was hit is none of them. */
export function meteorsNear(hit: { mesh: { position: Vector3Like } }, reach: number): VirizaRecord[] {
  const distance = ({ mesh }: VirizaRecord) => mesh.position.distanceToSquared(hit.mesh.position);
  return run.obstacles
    .filter((meteor) => meteor !== hit && meteor.health > 0 && distance(meteor) < reach * reach)
    .sort((a, b) => distance(a) - distance(b));
}
