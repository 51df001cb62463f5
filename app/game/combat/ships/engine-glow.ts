/** The plain engine look glows in the colour of the ship that wears it. */
import { ops, wrap } from "../../core/operations";
import type { CosmeticRow } from "../../core/tables";

const inShipColour = new Map<number, CosmeticRow>();

wrap("getCosmetic", "engine-glow", (next) => () => {
  const look = next();
  if (look.id !== "default") return look;
  const { accent } = ops.getHero();
  let own = inShipColour.get(accent);
  if (!own) {
    own = { ...look, color: accent, accent };
    inShipColour.set(accent, own);
  }
  return own;
});
