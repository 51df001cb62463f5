/**
 * The way in. Whoever comes is counted before the game is there, since some leave while it loads. Then the game starts,
 * once its first picture has been painted: it keeps the page busy for a while. What keeps it away is said on the page.
 */
import "./main.css";
import { drawsInSoftware } from "./game/core/browser/graphics-card";
import { showStartFailure } from "./game/core/browser/start-failure";
import { countVisit } from "./game/online/counts/first-visit";
import { openPortalPage } from "./game/platforms/portal-page";

openPortalPage();
countVisit();

/** A page that nobody sees paints nothing: after so many ms the game starts all the same. */
const PATIENCE_MS = 400;

function firstPaint(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, PATIENCE_MS);
  });
}

firstPaint()
  .then(() => {
    document.getElementById("dvBoot")?.classList.toggle("calm", drawsInSoftware());
    return import("./start");
  })
  .then(({ start }) => start())
  .catch((error) => {
    console.error("The game could not be loaded:", error);
    showStartFailure("The game could not be loaded. Check your connection and reload the page.");
  });
