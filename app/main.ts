/**
 * The entry point. It counts the visit first, because some visitors leave while the game loads. The game itself is
 * loaded after the first paint: building it blocks the page for a while, and the loading screen should be visible by
 * then.
 */
import "./main.css";
import { usesSoftwareRendering } from "./game/core/browser/software-rendering";
import { showStartFailure } from "./game/core/browser/start-failure";
import { countVisit } from "./game/online/statistics/first-visit";
import { preparePortalPage } from "./game/platforms/portal-page";

declare global {
  /** In index.html */
  function showLoadFailure(): void;
}

preparePortalPage();
countVisit();

/** A hidden tab doesn't paint. There, the game starts after this time. */
const HIDDEN_TAB_DELAY_MS = 400;

function firstPaint(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, HIDDEN_TAB_DELAY_MS);
  });
}

firstPaint()
  .then(() => {
    document.getElementById("dvBoot")?.classList.toggle("calm", usesSoftwareRendering());
    return import("./start");
  })
  .then(({ start }) => start())
  .catch((error) => {
    console.error("The game could not be loaded:", error);
    if (error instanceof SyntaxError) showStartFailure("This browser is too old for Kalvion. Please update it.");
    else showLoadFailure();
  });
