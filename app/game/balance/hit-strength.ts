/**
 * How hard the ship is hit in a sector, and how much is mended there. This comes before whatever takes a share off a hit
 * or adds one: a "-24%" holds for the heaviest hits too.
 */
import { ops, wrap } from "../core/operations";
import { run } from "../core/run";
import { currentAssist } from "./catch-up";
import { damageScaleFor } from "./curves";

/** How far the curve may raise a hit, as a share of the whole ship: who has bought no hull still survives three. */
const HEAVIEST_HIT = 0.25;

function onCurve(points: number): number {
  const heaviest = HEAVIEST_HIT * (ops.getMaxHealth() + ops.getMaxArmor());
  return Math.min(points * damageScaleFor(run.levelIndex + 1), Math.max(points, heaviest));
}

/** So much of the hits' growth goes into repairs too: hull and armour have grown as well by then. */
const MENDED = 0.5;

wrap("mendShip", "hit-strength", (next) => ({ hull = 0, armor = 0 }) => {
  const factor = 1 + MENDED * Math.max(0, damageScaleFor(run.levelIndex + 1) - 1);
  return next({ hull: hull * factor, armor: armor * factor });
});

wrap("applyPlayerDamage", "hit-strength", (next) => (amount, ...rest) => {
  const hit = Math.max(0, Number(amount) || 0);
  return next(run.tutorialMode ? hit : onCurve(hit) * currentAssist().damage, ...rest);
});
