/** Sets classes on the page for accessibility and performance. The style sheets react to them. */

import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { ops } from "../../core/operations";
import { comfort, gameplay } from "../../core/state/settings";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";

/**
 * Every class is set from the current state, not flipped, so running this again without a change
 * leaves the classes as they are.
 */
function updatePresentationClasses(): void {
  const { classList } = document.documentElement;
  classList.toggle("viriza-reduced-motion", prefersReducedMotion());
  classList.toggle("viriza-colorblind-warnings", gameplay.colorblindWarnings);
  classList.toggle("viriza-performance-mode", ops.getGraphicsQuality() === "low");
  // At most one of the two flash classes is set; any other value of the setting removes both.
  classList.toggle("a11y-flash-reduced", comfort.flashes === "reduced");
  classList.toggle("a11y-flash-off", comfort.flashes === "off");
  // Comes last, so that listeners such as `fitChips` see the page with its new classes.
  emit("layoutChanged");
}

on("settingsChanged", updatePresentationClasses);
on("qualityChanged", updatePresentationClasses);
on("ready", () => {
  // The system's preference can change without a change in the game's settings.
  matchMedia("(prefers-reduced-motion: reduce)").addEventListener("change", updatePresentationClasses);
});

exposeToConsole({ updatePresentationClasses });
