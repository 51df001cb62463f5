/** Publishes the effects of the player's ship for the menus, the console and tests. */
import { publish } from "../../core/services";
import { getUnlockedShipSkills } from "../../core/state/lookups";
import { isBreakingUp, menuDelay } from "./breakup";
import { countContrailPoints } from "./contrails";
import { countDashAfterimages } from "./dash-afterimages";
import { playerHull } from "./player-ship";
import { scriptedMoveTimes } from "./scripted-moves";
import { decorate } from "./upgrade-parts";

const effects = {
  version: "1.3.13",
  decorate,
  /** The upgrades that the player owns for a ship. */
  ownedFor: (heroId: string) => [...getUnlockedShipSkills(heroId)],
  menuDelay,
  /** What is currently visible. Times are from `clock.now()`. */
  debug: () => ({
    ghosts: countDashAfterimages(),
    contrailPts: countContrailPoints(),
    deathPending: isBreakingUp(),
    ...scriptedMoveTimes,
    upgradeSig: playerHull?.getObjectByName("dvUpgradeParts")?.userData.sig ?? "",
  }),
};

declare module "../../core/services" {
  interface Services {
    virizaShipFx: typeof effects;
  }
}

publish("virizaShipFx", effects);
