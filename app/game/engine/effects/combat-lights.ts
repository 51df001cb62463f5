/**
 * Turns the combat lights off for fewer effects and in low quality. The number of lights stays the same during a run,
 * because every change of it recompiles the shaders of all lit materials.
 */
import { Group, PointLight } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { effectsLevel } from "./effects-level";

const COMBAT_LIGHTS = ["", "virizaImpactLight", "virizaCombatLight"];
/** Null until the lights exist. */
let areLightsOn: boolean | null = true;
/** Dark lights that replace the combat lights when those are turned off during a run. */
export const substitutes = new Group();

/** Turns the combat lights on only with full effects and above low quality. */
function applyLightBudget(): void {
  const shouldBeOn = effectsLevel() === 2 && ops.getGraphicsQuality() !== "low";
  if (!stage.scene || shouldBeOn === areLightsOn) return;
  const isMidRun = run.gameRunning && areLightsOn !== null;
  // The shaders of this run were compiled without them.
  if (isMidRun && shouldBeOn && !substitutes.visible) return;
  areLightsOn = shouldBeOn;
  const lights: PointLight[] = [];
  stage.scene.traverse((node) => {
    if (node instanceof PointLight && COMBAT_LIGHTS.includes(node.name)) lights.push(node);
  });
  for (const light of lights) light.visible = shouldBeOn;
  substitutes.visible = isMidRun && !shouldBeOn;
  if (!substitutes.visible) return;
  substitutes.clear().add(...lights.map(() => Object.assign(new PointLight(0, 0), { name: "substitute" })));
}

on("frame", applyLightBudget);
// Runs before the first frame, too, which compiles all shaders.
on("qualityChanged", applyLightBudget);
on("runEnded", () => {
  substitutes.visible = false;
});
on(
  "ready",
  () => {
    substitutes.visible = false;
    stage.scene.add(substitutes);
    areLightsOn = null; // forces an update, since more lights were added in the meantime
    applyLightBudget();
  },
  { order: "last" },
);
