/** Offers the hulls to enemies, traffic, teammates and the hangar. */
import { ops } from "../core/operations";
import { publish } from "../core/services";
import { stage } from "../core/stage";
import { MOUNTS, SHIPS } from "./designs";
import { dodgeMove } from "./dodge-moves";
import { createHostileShip } from "./hostile-hull";
import { specMaterial } from "./materials";
import { createRemoteShip, liveShips } from "./own-ship";
import { wearsChosenHull } from "./player-ship";
import { bakedHulls, shipTemplate, templateOf } from "./ship-template";

const VERSION = "v49-hd-ships";

publish("VirizaShipModels", {
  version: "1.3.1",
  ships: SHIPS,
  mounts: MOUNTS,
  shipTemplate,
  specMaterial,
  // The higher bound must be tested first: level 25 gives tier 2 and level 24 gives 1, and below
  // 10 it is 0.
  turretTier: (level) => (level >= 25 ? 2 : level >= 10 ? 1 : 0),
});

publish("virizaHdShips", {
  version: VERSION,
  createHostile: createHostileShip,
  createRemote: createRemoteShip,
  hasModel: (heroId) => bakedHulls().includes(heroId),
  upgradePlayer() {
    // The ship is rebuilt only if it doesn't wear the chosen hull yet, a player exists and there
    // is a template for the hero. The question is asked again afterwards, so the caller learns the
    // outcome and not just that a try was made.
    if (!wearsChosenHull() && stage.player && templateOf(ops.getHero().id)) ops.createPlayer();
    return wearsChosenHull();
  },
  dodgeMove,
  status: () => ({
    version: VERSION,
    loaded: bakedHulls(),
    live: liveShips.size,
    playerShip: stage.player?.userData.hdShipHero ?? null,
  }),
});
