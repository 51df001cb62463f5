/** Pays the bonus coins of an event, with particles and a text next to the ship. */
import type { Vector3Like } from "three";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { earnCoins } from "../../core/state/earnings";
import { emitParticles } from "../../engine/effects/emitters";

const GOLD = 0xffc94a;

export function payEventCoins(amount: number, { x, y, z }: Vector3Like): void {
  earnCoins(amount);
  emitParticles({ x, y: Math.max(1, y), z }, 14, GOLD);
  ops.showPop("event-coins", (sum) => `+${sum} COINS`, amount, cssColour(GOLD));
}
