/** Removes a meteor. If it was shot down in the air it pays, otherwise the wave gets a replacement. */

import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { earnCoins, withCoinBonuses } from "../../core/state/earnings";
import { getHero } from "../../core/state/lookups";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { sectorScoreMultiplier } from "../../core/state/sector-conditions";
import { roundUp } from "../../core/values/math";
import { playObstacleImpact } from "../../engine/audio/combat-sounds";
import { emitGlowFlash } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { registerComboKill } from "../threats/combo";
import { getVirizaPlatformImpactY } from "../threats/impact-height";
import { applyShipKillPassive } from "../threats/kill-passives";
import { burstMeteor } from "./meteor-burst";

declare module "../../core/operations" {
  interface Operations {
    /** Destroys a meteor. It pays if it was shot down in the air. */
    destroyViriza(item: VirizaRecord, shotDown?: boolean): void;
  }
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** It counts neither as a kill nor as a loss for the wave. */
    excludeWaveProgress?: boolean;
  }
}

/** A kill only counts if the meteor was at least this far above its impact height. */
const MIN_KILL_HEIGHT = 0.22;

define("destroyViriza", (item, shotDown = false) => {
  const { position } = item.mesh;
  const isAirKill = shotDown && position.y - getVirizaPlatformImpactY(item) > MIN_KILL_HEIGHT;
  const { trailColor, skin } = item.mesh.userData.virizaVisual as VirizaVisual;
  removeAndRetire(item);
  run.obstacles = run.obstacles.filter((other) => other !== item);

  if (isAirKill) payForMeteor(item, trailColor);
  else replaceMeteor(item, shotDown, skin !== null);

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
  ops.addRunScore(roundUp(10 * sectorScoreMultiplier() * combo * (skills.scoreMultiplier ?? 1)));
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
  applyShipKillPassive(position);
}

function replaceMeteor(item: VirizaRecord, shotDown: boolean, isHd: boolean): void {
  if (!item.excludeWaveProgress) {
    ops.addVirizaReplacementSpawn(item.carrierImpactResolved ? "platform" : shotDown ? "deckShot" : "missed");
  }
  // A pale flash shows that the kill came too late to count. It would be invisible in the explosion of an HD meteor.
  if (shotDown && !isHd) emitGlowFlash(item.mesh.position, 0x9be7ff, 0.36, 10);
}
