/**
 * The way in. Whoever comes is counted before the game is there, since some leave while it loads; then it is fetched. What
 * keeps it away is said on the page.
 */
import "./main.css";
import { showStartFailure } from "./game/core/start-failure";
import { countVisit } from "./game/online/first-visit";

countVisit();
import("./start").catch((error) => {
  console.error("The game could not be loaded:", error);
  showStartFailure("The game could not be loaded. Check your connection and reload the page.");
});
