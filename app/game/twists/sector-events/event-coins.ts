/** Bonus coins of an event: they count at once, and their sum rises beside the ship. */
import type { Vector3Like } from "three";
import { ops } from "../../core/operations";

export function payCoins(amount: number, { x, y, z }: Vector3Like): void {
  ops.awardDirectCredits(amount, { x, y: Math.max(1, y), z });
  ops.showPop("event-coins", (sum) => `+${sum} COINS`, amount, "#ffc94a");
}
