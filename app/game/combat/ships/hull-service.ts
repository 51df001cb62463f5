/** Publishes the ship models for enemies, traffic, teammates and the hangar. */
import type { Group } from "three";
import { publish } from "../../core/services";
import { getHero, weaponTier } from "../../core/state/lookups";
import { stage } from "../../core/state/stage";
import { MOUNTS, SHIPS } from "./designs";
import { WEAPONS3D } from "./designs/turrets";
import { type DodgeMove, dodgeMove } from "./dodge-moves";
import { createRemoteShip, liveShips } from "./friendly-ship";
import { createHostileShip } from "./hostile-ship";
import { specMaterial } from "./materials";
import { createPlayer, hasChosenHull } from "./player-ship";
import { bakedHulls, shipTemplate, tryShipTemplate } from "./ship-template";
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
  /** Turret tier (0 to 2) for a weapon's level. */
  turretTier: weaponTier,
};

declare module "../../core/services" {
  interface Services {
    VirizaShipModels: typeof models;
    virizaHdShips: {
      version: string;
      /** Creates a hull for an enemy or for traffic; null if its model isn't available. */
      createHostile(hullId: string, targetSize: number, accent?: number): Group | null;
      /** Creates a teammate's ship; null if no model is available. */
      createRemote(heroId: string): Group | null;
      hasModel(heroId: string): boolean;
      /**
       * Replaces the player's fallback ship with the HD hull once that is available. Returns whether the ship has it.
       */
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
    if (!hasChosenHull() && stage.player && tryShipTemplate(getHero().id)) createPlayer();
    return hasChosenHull();
  },
  dodgeMove,
  status: () => ({
    version: VERSION,
    loaded: bakedHulls(),
    live: liveShips.size,
    playerShip: stage.player?.userData.hdShipHero ?? null,
  }),
});
