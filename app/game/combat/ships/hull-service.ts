/** Offers the hulls to enemies, traffic, teammates and the hangar. */
import type { Group } from "three";
import { publish } from "../../core/services";
import { getHero, weaponTier } from "../../core/state/lookups";
import { stage } from "../../core/state/stage";
import { MOUNTS, SHIPS } from "./designs";
import { WEAPONS3D } from "./designs/turrets";
import { type DodgeMove, dodgeMove } from "./dodge-moves";
import { createHostileShip } from "./hostile-hull";
import { specMaterial } from "./materials";
import { createRemoteShip, liveShips } from "./own-ship";
import { createPlayer, wearsChosenHull } from "./player-ship";
import { bakedHulls, shipTemplate, templateOf } from "./ship-template";
import { buildTurret } from "./turret-model";

const VERSION = "v49-hd-ships";

const models = {
  version: "1.3.1",
  ships: SHIPS,
  mounts: MOUNTS,
  shipTemplate,
  specMaterial,
  weapons: WEAPONS3D,
  buildTurret,
  /** 0, 1 or 2 by the weapon's level. */
  turretTier: weaponTier,
};

declare module "../../core/services" {
  interface Services {
    VirizaShipModels: typeof models;
    virizaHdShips: {
      version: string;
      /** A hull for an enemy or for traffic; null while its model is not there. */
      createHostile(hullId: string, targetSize: number, accent?: number): Group | null;
      /** A teammate's ship; null while no model is there. */
      createRemote(heroId: string): Group | null;
      hasModel(heroId: string): boolean;
      /** Puts the HD hull on the pilot's ship; true when it wears it. */
      upgradePlayer(): boolean;
      dodgeMove(heroId: string): DodgeMove;
      status(): { version: string; loaded: string[]; live: number; playerShip: string | null };
    };
  }
}

publish("VirizaShipModels", models);

publish("virizaHdShips", {
  version: VERSION,
  createHostile: createHostileShip,
  createRemote: createRemoteShip,
  hasModel: (heroId) => bakedHulls().includes(heroId),
  upgradePlayer() {
    if (!wearsChosenHull() && stage.player && templateOf(getHero().id)) createPlayer();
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
