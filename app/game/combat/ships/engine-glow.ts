/** The plain engine look glows in the colour of the ship that wears it. */
import { wrap } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import type { CosmeticRow } from "../../core/tables";

const inShipColour = new Map<number, CosmeticRow>();

wrap("getCosmetic", "engine-glow", (next) => () => {
  const look = next();
  if (look.id !== "default") return look;
  const { accent } = getHero();
  let own = inShipColour.get(accent);
  if (!own) {
    own = { ...look, color: accent, accent };
    inShipColour.set(accent, own);
  }
  return own;
});
