/** Publishes the functions for saved records as services. */

import { ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { SCORE_SEASON } from "../../core/state/progress";
import { normalizeShipColors, SHIP_COLOR_DEFAULTS } from "../../core/state/ship-paint";
import { STORAGE_KEY } from "../../core/tables/constants";
import { MAX_BYTES, parseObject } from "./bounded-json";
import { rebaseCoins } from "./coin-rebase";
import { normalizeProgress } from "./normalize";
import { retireMeleeProgress } from "./retired-melee";
import { migrateScoreSeason } from "./score-season";
import { normalizeScoreboardPlayers } from "./scoreboard-rows";
import { BACKUP_KEY, readProgress, writeProgress } from "./stored-copies";

/**
 * PROGRESS and BACKUP are storage keys, not records. The service's type is derived from this
 * object, so renaming a field here changes what users of the service must call.
 */
const rules = {
  PROGRESS: STORAGE_KEY,
  BACKUP: BACKUP_KEY,
  MAX_BYTES,
  SHIP_COLOR_DEFAULTS,
  normalizeShipColors,
  retireMeleeProgress,
  parseObject,
  normalizeProgress,
  migrateScoreSeason,
  SCORE_SEASON,
  rebaseCoins,
  readProgress,
  writeProgress,
  players: normalizeScoreboardPlayers,
};

/**
 * Adds both names to the type of the services only. The objects exist once the publish calls below
 * have run.
 */
declare module "../../core/services" {
  interface Services {
    VirizaReliabilityCore: typeof rules;
    VirizaReliability: {
      version: string;
      open(): void;
      close(): void;
      /**
       * Typed as never because it throws on each call, so callers get no save text back.
       */
      exportSave(): never;
      checkpoint(): void;
      stage(): void;
    };
  }
}

publish("VirizaReliabilityCore", rules);

// Saves are stored with the account, so there is no file to export or import.
publish("VirizaReliability", {
  version: "online-only-v1",
  open: () => ops.showMegaToast("Online profile management is handled by the server.", "info"),
  close: () => {},
  exportSave: () => {
    throw new Error("Local save export is disabled in online mode.");
  },
  // Starts an upload without waiting for it. A rejected sync is swallowed, so callers can't tell
  // whether it worked, and without an online profile nothing happens.
  checkpoint: () => void services.virizaOnlineProfile?.sync().catch(() => {}),
  stage: () => {},
});
