/** Fires and landing rings follow their meteors in every drawn frame. */
import { after } from "../core/operations";
import { stage } from "../core/stage";
import { drawLandingRings, rings } from "./landing-rings";
import { drawFires, fires } from "./meteor-fire";

after("init", "meteor-spawn-rules", (started) => {
  if (started) stage.scene.add(rings.mesh, fires.mesh);
});

after("runFrame", "meteor-spawn-rules", (_, now, frameScale) => {
  drawLandingRings(now);
  drawFires(frameScale);
});
