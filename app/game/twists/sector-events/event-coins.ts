/** Bonus coins of an event: a large number rises where they were won. */
import type { Vector3Like } from "three";
import { ops } from "../../core/operations";

export function payCoins(amount: number, { x, y, z }: Vector3Like): void {
  const place = { x, y: Math.max(1, y), z };
  ops.awardDirectCredits(amount, place);
  ops.spawnFloatingDamageText(place, amount, true, 0xffc94a);
}
