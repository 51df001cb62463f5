/** The pilot at a glance: the texts that the menus show of the record. */
import { getDailyChallenge, getWeeklyChallenge } from "../core/calendar";
import { define, ops } from "../core/operations";
import { page, setHudText } from "../core/page-elements";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { services } from "../core/services";
import { formatScore, LEVELS } from "../core/tables";

declare module "../core/operations" {
  interface Operations {
    /** Writes the menu's header: pilot, sector, best score, loadout, challenges. */
    updateMenuHeader(): void;
  }
}

const NO_PILOT = "Create pilot on welcome screen";

define("updateMenuHeader", () => {
  const name = progress.usernameChosen ? progress.playerName : "";
  const sector = Math.max(1, services.virizaUnlocks?.reached() ?? 1, progress.bestSector || 1);
  const daily = getDailyChallenge();
  const weekly = getWeeklyChallenge();
  const route = run.activeRoute ? ` | ${run.activeRoute.name}` : "";

  setHudText(page.menuPilotName, name || NO_PILOT);
  // The command deck and the end of a run read numbers out of these two.
  setHudText(page.menuSectorCount, `Sector ${sector} of ${LEVELS.length} | Pilot level ${ops.getPilotLevel()}`);
  setHudText(page.menuBestScore, formatScore(progress.bestScore));
  setHudText(page.menuLoadout, `${ops.getWeapon().name}${route}`);
  setHudText(page.menuDailyChallenge, `${daily.name} +${daily.reward} | ${weekly.name} +${weekly.reward}`);
  ops.updateVolumeControl();
  ops.updateWelcomeMenuState();
});
