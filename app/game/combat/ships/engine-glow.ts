/** The default engine look takes the accent colour of the selected ship. */
import { wrap } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import type { CosmeticRow } from "../../core/tables";

const lookByAccent = new Map<number, CosmeticRow>();

wrap("getCosmetic", "engine-glow", (next) => () => {
  const look = next();
  if (look.id !== "default") return look;
  const { accent } = getHero();
  let tinted = lookByAccent.get(accent);
  if (!tinted) {
    tinted = { ...look, color: accent, accent };
    lookByAccent.set(accent, tinted);
  }
  return tinted;
});
