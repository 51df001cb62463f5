/** Pieces of a meteor that fall on by themselves. They never turn special and count nothing for the wave. */
import type { Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import type { SpecialVirizaProfile } from "./meteor-spawn";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** A piece of a larger one. */
    _splitChild?: boolean;
  }
}

export function markFragment(piece: VirizaRecord, profile: SpecialVirizaProfile): void {
  piece._splitChild = piece.excludeWaveProgress = true;
  piece.specialVirizaType = profile.id;
  piece.specialVirizaProfile = profile;
}

/** One piece at a place, through all that has a say in a new meteor; undefined when none may come. */
export function spawnFragment(
  { x, y, z }: Vector3Like,
  size: number,
  profile: SpecialVirizaProfile,
): VirizaRecord | undefined {
  const piece = ops.spawnObstacle(clock.now(), { kind: false });
  if (!piece) return undefined;
  markFragment(piece, profile);
  piece.mesh.position.set(x, y, z);
  piece.mesh.scale.multiplyScalar(size);
  return piece;
}
