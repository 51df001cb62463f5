/** A meteor leaves play: shot down in the air it pays, lost it is replaced. */

import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { earnCoins, withCoinBonuses } from "../../core/state/earnings";
import { getHero } from "../../core/state/lookups";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { roundUp } from "../../core/values/rounding";
import { playObstacleImpact } from "../../engine/audio/combat-sounds";
import { emitGlowFlash } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { registerComboKill } from "../threats/combo";
import { burstMeteor } from "./meteor-burst";

declare module "../../core/operations" {
  interface Operations {
    /** Takes a meteor out of play; shot down in the air it pays. */
    destroyViriza(item: VirizaRecord, shotDown?: boolean): void;
  }
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** It counts neither as a kill of the wave nor as a loss. */
    excludeWaveProgress?: boolean;
  }
}

/** A kill counts only this far above the height at which the meteor strikes the deck. */
const CLEARANCE = 0.22;

define("destroyViriza", (item, shotDown = false) => {
  const { position } = item.mesh;
  const isAirKill = shotDown && position.y - ops.getVirizaPlatformImpactY(item) > CLEARANCE;
  const { trailColor, skin } = item.mesh.userData.virizaVisual as VirizaVisual;
  removeAndRetire(item);
  run.obstacles = run.obstacles.filter((other) => other !== item);

  if (isAirKill) payForMeteor(item, trailColor);
  else loseMeteor(item, shotDown, skin !== null);

  playObstacleImpact();
  ops.checkDailyChallenge();
  shakeCamera(isAirKill ? 0.12 : 0.06);
  burstMeteor(item, item.carrierImpactResolved === true);
  emit("meteorDestroyed", item, shotDown ? "shot" : "crashed");
});

function payForMeteor(item: VirizaRecord, color: number): void {
  const { position } = item.mesh;
  const skills = ops.getShipSkillBonuses();
  const combo = registerComboKill(position, color);
  ops.addRunScore(roundUp(10 * ops.sectorScoreMultiplier() * combo * (skills.scoreMultiplier ?? 1)));
  run.xpScore += roundUp(2 * combo);
  if (!item.excludeWaveProgress) {
    run.waveKills++;
    run.waveVirizaAirKills++;
    run.obstaclesDodged++;
    run.meteorsDodged++;
  }

  const coins =
    (1 + (getHero().ability.coinBonus ?? 0)) *
    Math.min(1.6, combo) *
    (run.currentDangerEvent?.id === "salvageWindow" ? 1.45 : 1);
  earnCoins(withCoinBonuses(coins));
  ops.applyShipKillPassive(position, false);
}

function loseMeteor(item: VirizaRecord, shotDown: boolean, burns: boolean): void {
  if (!item.excludeWaveProgress) {
    ops.addVirizaReplacementSpawn(item.carrierImpactResolved ? "platform" : shotDown ? "deckShot" : "missed");
  }
  // A pale flash says that the kill came too late to count; in a burning rock's own burst it would be lost.
  if (shotDown && !burns) emitGlowFlash(item.mesh.position, 0x9be7ff, 0.36, 10);
}
