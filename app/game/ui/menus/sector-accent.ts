/** Sets the accent colour of the interface to that of the current sector. */
import { cssColour } from "../../core/browser/css-colour";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";

on("sectorShown", () => {
  const sector = LEVELS[run.levelIndex];
  if (sector) document.documentElement.style.setProperty("--accent", cssColour(sector.ring));
});
