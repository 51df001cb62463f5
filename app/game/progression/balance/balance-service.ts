/** Publishes the balance functions on the window, for the console and the self-check. */
import { publish } from "../../core/services";
import { weaponUpgradeCostFor } from "../../core/tables";
import { sectorFailures } from "./catch-up";
import * as curves from "./curves";
import { assertBalance, curveTable, VERSION } from "./self-check";
import { playerUpgradeCostFor } from "./ship-strength";

const balance = {
  version: VERSION,
  regularVirizasFor: curves.regularVirizasFor,
  wavePlanFor: curves.wavePlanFor,
  virizaStatsFor: curves.virizaStatsFor,
  enemyHealthFor: curves.enemyHealthFor,
  bossHealthFor: curves.bossHealthFor,
  damageScaleFor: curves.damageScaleFor,
  specialVirizaChanceFor: curves.specialVirizaChanceFor,
  specialHealthFor: curves.specialHealthFor,
  bossCooldownRange: curves.bossCooldownRange,
  weaponUpgradeCostFor,
  playerUpgradeCostFor,
  assistFor: curves.assistFor,
  sectorFailures,
  /** One row of figures per sector, for tuning. */
  curveTable,
  assert: assertBalance,
};

declare module "../../core/services" {
  interface Services {
    /** Sectors count from 1. */
    VirizaBalanceV105: typeof balance;
  }
}

publish("VirizaBalanceV105", balance);
