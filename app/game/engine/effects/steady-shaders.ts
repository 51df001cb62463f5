/**
 * Keeps the graphics card from building the same shaders twice. A program stays
 * once it is built, also when the last effect that used it is over; and the
 * lights of the fight go out together where the picture must be cheap.
 */
import { PointLight } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { effectsLevel } from "./effects-level";

/** Programs that are kept; they stand first in the renderer's list, for none of them ever leaves it. */
let kept = 0;

on("frame", () => {
  const programs = stage.renderer.info.programs as { usedTimes: number }[] | null;
  while (programs && kept < programs.length) (programs[kept++] as { usedTimes: number }).usedTimes += 1;
  applyLightBudget();
});

const FIGHT_LIGHTS = ["", "virizaImpactLight", "virizaCombatLight"];
let areLightsOn: boolean | null = true;

/** Each change of the number of lights costs new shaders, so it happens with quality and effects level alone. */
function applyLightBudget(): void {
  const isBright = effectsLevel() === 2 && ops.getGraphicsQuality() !== "low";
  if (!stage.scene || isBright === areLightsOn) return;
  areLightsOn = isBright;
  stage.scene.traverse((node) => {
    if (node instanceof PointLight && FIGHT_LIGHTS.includes(node.name)) node.visible = isBright;
  });
}

// Before the first picture too, whose shaders are made all at once.
on("qualityChanged", applyLightBudget);
on("ready", () => {
  areLightsOn = null; // the last lights have come with it
  applyLightBudget();
});
