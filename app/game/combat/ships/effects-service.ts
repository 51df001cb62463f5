import { publish } from "../../core/services";
import { getUnlockedShipSkills } from "../../core/state/lookups";
import { isBreakingUp, menuDelay } from "./breakup";
import { contrailPlaces } from "./contrails";
import { countDashImages } from "./dash-images";
import { playerHull } from "./player-ship";
import { showTimes } from "./show-moves";
import { decorate } from "./upgrade-parts";

const effects = {
  version: "1.3.13",
  decorate,
  /** Upgrades that the pilot owns for a ship. */
  ownedFor: (heroId: string) => [...getUnlockedShipSkills(heroId)],
  menuDelay,
  /** What there is to see at present; times on the game's clock. */
  debug: () => ({
    ghosts: countDashImages(),
    contrailPts: contrailPlaces(),
    deathPending: isBreakingUp(),
    ...showTimes,
    upgradeSig: playerHull?.getObjectByName("dvUpgradeParts")?.userData.sig ?? "",
  }),
};

declare module "../../core/services" {
  interface Services {
    virizaShipFx: typeof effects;
  }
}

publish("virizaShipFx", effects);
