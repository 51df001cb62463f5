/** Builds the world around the carrier. The carrier itself is added by `combat/carrier/`. */

import { exposeToConsole } from "../../core/console-names";
import { run } from "../../core/state/run";
import { addCarrierShieldVisual } from "./shield-dome";
import { addPanoramaSky } from "./sky";
import { addStarField, addVisualBackdrops } from "./stars";

/** Adds stars, sky and the carrier's shield. */
export function addWorld(): void {
  addStarField();
  addPanoramaSky(run.levelIndex);
  addVisualBackdrops(run.levelIndex);
  addCarrierShieldVisual();
}

exposeToConsole({ addWorld });
