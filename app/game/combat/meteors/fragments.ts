/** Fragments: smaller meteors that a destroyed one breaks into. They don't count for the wave. */
import type { Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import type { SpecialVirizaProfile } from "./meteor-spawn";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** It is a fragment. */
    _splitChild?: boolean;
  }
}

export function markFragment(fragment: VirizaRecord, profile: SpecialVirizaProfile): void {
  fragment._splitChild = fragment.excludeWaveProgress = true;
  fragment.specialVirizaType = profile.id;
  fragment.specialVirizaProfile = profile;
}

/** Spawns a fragment. Returns undefined if no meteor may spawn now. */
export function spawnFragment(
  { x, y, z }: Vector3Like,
  size: number,
  profile: SpecialVirizaProfile,
): VirizaRecord | undefined {
  const fragment = ops.spawnObstacle(clock.now(), { kind: false });
  if (!fragment) return undefined;
  markFragment(fragment, profile);
  fragment.mesh.position.set(x, y, z);
  fragment.mesh.scale.multiplyScalar(size);
  return fragment;
}
