/** Builds the world round the deck, once, in this order: stars, sky, shield. The carrier adds itself. */

import { exposeToConsole } from "../../core/console-names";
import { run } from "../../core/state/run";
import { addCarrierShieldVisual } from "./shield-dome";
import { addPanoramaSky } from "./sky";
import { addStarField, addVisualBackdrops } from "./stars";

/** Builds deck, stars, sky, backdrops and the carrier's shield. */
export function addWorld(): void {
  addStarField();
  addPanoramaSky(run.levelIndex);
  addVisualBackdrops(run.levelIndex);
  addCarrierShieldVisual();
}

exposeToConsole({ addWorld });
