/**
 * Prevents shader recompiles in mid-fight. Compiled programs are kept even when nothing uses them any more, and the
 * combat lights are switched only all at once, because every change in the number of lights recompiles all lit
 * materials.
 */
import { PointLight } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { effectsLevel } from "./effects-level";

type Programs = { usedTimes: number }[] | null;
/** The renderer's list of programs. After a lost WebGL context it has a new one. */
let programs: Programs = null;
/** Number of programs kept so far. They are always the first in the list, since none is ever removed. */
let kept = 0;

on("frame", () => {
  const current = stage.renderer.info.programs as Programs;
  if (programs !== current) kept = 0;
  programs = current;
  while (programs && kept < programs.length) (programs[kept++] as { usedTimes: number }).usedTimes += 1;
  applyLightBudget();
});

const COMBAT_LIGHTS = ["", "virizaImpactLight", "virizaCombatLight"];
/** Null until the lights exist. */
let areLightsOn: boolean | null = true;

/** Turns the combat lights on only with full effects and above low quality. */
function applyLightBudget(): void {
  const shouldBeOn = effectsLevel() === 2 && ops.getGraphicsQuality() !== "low";
  if (!stage.scene || shouldBeOn === areLightsOn) return;
  areLightsOn = shouldBeOn;
  stage.scene.traverse((node) => {
    if (node instanceof PointLight && COMBAT_LIGHTS.includes(node.name)) node.visible = shouldBeOn;
  });
}

// Runs before the first frame, too, which compiles all shaders.
on("qualityChanged", applyLightBudget);
on("ready", () => {
  areLightsOn = null; // forces an update, since more lights were added in the meantime
  applyLightBudget();
});
