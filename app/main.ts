/**
 * The way in. Whoever comes is counted before the game is there, since some leave while it loads. Then the game starts,
 * once its first picture has been painted: it keeps the page busy for a while. What keeps it away is said on the page.
 */
import "./main.css";
import { drawsInSoftware } from "./game/core/graphics-card";
import { showStartFailure } from "./game/core/start-failure";
import { countVisit } from "./game/online/first-visit";

countVisit();

async function firstPaint(): Promise<void> {
  if (document.hidden) return; // nothing is painted there
  await new Promise((resolve) => requestAnimationFrame(resolve));
  await new Promise((resolve) => setTimeout(resolve));
}

firstPaint()
  .then(() => {
    document.getElementById("dvBoot")?.classList.toggle("calm", drawsInSoftware());
    return import("./start");
  })
  .catch((error) => {
    console.error("The game could not be loaded:", error);
    showStartFailure("The game could not be loaded. Check your connection and reload the page.");
  });
