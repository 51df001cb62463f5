/** A meteor leaves play: shot down in the air it pays, lost it is replaced. */
import { earnCoins } from "../core/earnings";
import { define, ops } from "../core/operations";
import type { VirizaRecord, VirizaVisual } from "../core/records";
import { roundUp } from "../core/rounding";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** Takes a meteor out of play; shot down in the air it pays. */
    destroyViriza(item: VirizaRecord, shotDown?: boolean): void;
  }
}

declare module "../core/records" {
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
  const visual = item.mesh.userData.virizaVisual as VirizaVisual | undefined;
  const color = visual?.trailColor ?? visual?.skin?.glow ?? 0xff9b42;
  const coreColor = visual?.secondaryColor ?? visual?.skin?.secondary ?? 0xfff2bf;
  ops.removeAndRetire(item);
  run.obstacles = run.obstacles.filter((other) => other !== item);

  if (isAirKill) payForMeteor(item, color);
  else loseMeteor(item, shotDown);

  ops.playObstacleImpact(item.type);
  ops.checkDailyChallenge();
  run.cameraShake = Math.max(run.cameraShake, isAirKill ? 0.12 : 0.06);
  ops.emitParticles(position, isAirKill ? 20 : 10, color, !isAirKill);
  ops.emitParticles(position, isAirKill ? 10 : 5, coreColor, true);
  ops.emitGlowFlash(position, color, isAirKill ? 0.8 : 0.42, isAirKill ? 16 : 10);
  ops.emitGlowFlash(position, coreColor, isAirKill ? 0.62 : 0.28, isAirKill ? 14 : 8);
});

function payForMeteor(item: VirizaRecord, color: number): void {
  const { position } = item.mesh;
  const skills = ops.getShipSkillBonuses();
  const combo = ops.registerComboKill(position, color);
  ops.addRunScore(roundUp(10 * ops.sectorScoreMultiplier() * combo * (skills.scoreMultiplier ?? 1)));
  run.xpScore += roundUp(2 * combo);
  if (!item.excludeWaveProgress) {
    run.waveKills++;
    run.waveVirizaAirKills++;
    run.obstaclesDodged++;
    run.meteorsDodged++;
  }

  const coins =
    (1 + (ops.getHero().ability.coinBonus ?? 0)) *
    Math.min(1.6, combo) *
    (run.currentDangerEvent?.id === "salvageWindow" ? 1.45 : 1) *
    (ops.getRunModuleBonuses().coinMultiplier ?? 1) *
    (skills.coinMultiplier ?? 1) *
    (run.activeRoute?.coinBonus ?? 1);
  earnCoins(roundUp(coins));
  ops.applyShipKillPassive(position, false);
}

function loseMeteor(item: VirizaRecord, shotDown: boolean): void {
  if (!item.excludeWaveProgress) {
    ops.addVirizaReplacementSpawn(item.carrierImpactResolved ? "platform" : shotDown ? "deckShot" : "missed");
  }
  // A pale flash says that the kill came too late to count.
  if (shotDown) ops.emitGlowFlash(item.mesh.position, 0x9be7ff, 0.36, 10);
}
