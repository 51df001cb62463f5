/** The smoke behind the salvo's missiles. There is less of it at lower effects levels. */
import type { Vector3Like } from "three";
import { random } from "../../../core/values/random";
import { effectsLevel } from "../../../engine/effects/effects-level";
import { everyNth } from "../../../engine/effects/emitters";
import type { PuffRequest } from "../../../engine/effects/particle-pool";
import { emitPuff } from "../../../engine/effects/particles";

const smoke: PuffRequest = { x: 0, y: 0, z: 0, size: 0.13, growth: 0.055, life: 36, opacity: 0.35, color: 0xcfd6e0 };
const turn = everyNth();

export function leaveSmoke({ x, y, z }: Vector3Like): void {
  if (random() >= 0.7 || !turn(3 - effectsLevel())) return;
  smoke.x = x;
  smoke.y = y;
  smoke.z = z;
  emitPuff(smoke);
}
