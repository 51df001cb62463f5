/** Builds the world round the deck, once, in this order: stars, sky, shield. The carrier adds itself. */
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { addCarrierShieldVisual } from "./shield-dome";
import { addPanoramaSky } from "./sky";
import { addStarField, addVisualBackdrops } from "./stars";

declare module "../../core/operations" {
  interface Operations {
    /** Builds deck, stars, sky, backdrops and the carrier's shield. */
    addWorld(): void;
  }
}

define("addWorld", () => {
  addStarField();
  addPanoramaSky(run.levelIndex);
  addVisualBackdrops(run.levelIndex);
  addCarrierShieldVisual();
});
