/** Fires and landing rings follow their meteors in every drawn frame. */
import { after } from "../core/operations";
import { stage } from "../core/stage";
import { drawLandingRings, rings } from "./landing-rings";
import { drawFires, fires } from "./meteor-fire";

after("init", "meteor-lights", (started) => {
  if (started) stage.scene.add(rings.mesh, fires.mesh);
});

after("runFrame", "meteor-lights", (_, now, frameScale) => {
  drawLandingRings(now);
  drawFires(frameScale);
});
