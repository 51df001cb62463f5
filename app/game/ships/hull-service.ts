/** Offers the hulls to enemies, traffic and teammates. */
import { ops } from "../core/operations";
import { publish } from "../core/services";
import { stage } from "../core/stage";
import { dodgeMove } from "./dodge-moves";
import { createHostileShip } from "./hostile-hull";
import { createRemoteShip, liveShips } from "./own-ship";
import { wearsChosenHull } from "./player-ship";
import { bakedHulls, templateOf } from "./ship-template";

const VERSION = "v49-hd-ships";

publish("virizaHdShips", {
  version: VERSION,
  createHostile: createHostileShip,
  createRemote: createRemoteShip,
  hasModel: (heroId) => bakedHulls().includes(heroId),
  upgradePlayer() {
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
