/** The carrier's active systems: missiles, repairs, the drone laser, the boss radar, and reactions to boss phases. */

import { speak } from "../../core/browser/speak";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { earnCoins } from "../../core/state/earnings";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { hitThreat, nearestThreat } from "./strikes";
import { getWarUpgradeLevel } from "./upgrades";
import { CYAN, GREEN, ORANGE, showBossPhase, showLaser, showRepair, showStrike, trackBoss } from "./war-effects";
import { disarmAbilityBlast, stepAbilityBlast } from "./war-modules";

const MISSILE_RANGE = 14;
const LASER_RANGE = 11;
const LASER_INTERVAL_MS = 900;

/** When each system last acted, on the run's clock: this continues during countdowns, but not behind a menu. */
const lastAt = { missile: 0, repair: 0, laser: 0 };

/** Returns whether a system's interval is over, and if so starts the next one. */
function isDue(system: keyof typeof lastAt, interval: number): boolean {
  const now = runNow();
  if (now - lastAt[system] <= interval) return false;
  lastAt[system] = now;
  return true;
}

export function stepWarSystems(now: number): void {
  const missile = getWarUpgradeLevel("missile");
  if (missile > 0 && isDue("missile", Math.max(1200, 5200 - 550 * missile))) launchMissile(missile);
  const repair = getWarUpgradeLevel("repair");
  if (repair > 0 && isDue("repair", Math.max(2600, 7200 - 800 * repair))) repairCarrier(8 + 7 * repair, repair);
  if (ops.getRunModuleBonuses().droneLaser && isDue("laser", LASER_INTERVAL_MS)) fireLaser();
  stepAbilityBlast(now);
  for (const enemy of run.enemies) if (enemy.isBoss) watchBoss(enemy);
}

function launchMissile(level: number): void {
  const target = nearestThreat(MISSILE_RANGE);
  if (!target) return;
  showStrike(target.mesh.position, visibleShipPosition(), level);
  playPitchDrop(420, 70, 0.32, 0.05);
  hitThreat(target, 12 + 7 * level, ORANGE);
}

function fireLaser(): void {
  const target = nearestThreat(LASER_RANGE);
  if (!target) return;
  showLaser(target.mesh.position);
  hitThreat(target, 5 + 0.4 * run.levelIndex, CYAN);
}

function repairCarrier(amount: number, level: number): void {
  ops.repairCarrierIntegrity(amount, false);
  showRepair(GREEN, level);
}

/** The last known phase of each boss. */
let phases = new WeakMap<EnemyRecord, number>();
/** The bosses that the radar has already reported. */
let reported = new WeakSet<EnemyRecord>();

function watchBoss(boss: EnemyRecord): void {
  const radar = getWarUpgradeLevel("radar");
  if (radar > 0 && !reported.has(boss)) reportBoss(boss, radar);
  const known = phases.get(boss) ?? 1;
  if (known === boss.phase) return;
  phases.set(boss, boss.phase);
  if (boss.phase > known) onPhase(boss);
}

function reportBoss(boss: EnemyRecord, radar: number): void {
  reported.add(boss);
  ops.showMegaToast("Radar: boss incoming");
  speak("Command Radar: boss detected.", 1800);
  trackBoss(boss, 1500 + 700 * radar);
}

function onPhase(boss: EnemyRecord): void {
  showBossPhase(boss, boss.phase);
  if (ops.getRunModuleBonuses().repairSwarm) repairCarrier(10, 1);
}

/**
 * A boss that reaches its next phase other than by a hit calls raiders. Hits change the phase in `damageEnemy()`. In
 * phase 2 the carrier also repairs itself a little.
 */
wrap("updateBossPhase", "war-systems", (next) => (boss, now) => {
  const { phase } = boss;
  next(boss, now);
  if (boss.phase <= phase) return;
  if (boss.phase === 2) {
    ops.spawnEnemyShip(now, false, "shieldRaider");
    ops.repairCarrierIntegrity(12 + 4 * getWarUpgradeLevel("repair"), false);
  } else {
    for (const role of ["carrierHunter", "empRaider"] as const) ops.spawnEnemyShip(now, false, role);
  }
});

on("waveCleared", () => {
  const repair = getWarUpgradeLevel("repair");
  if (repair > 0) repairCarrier(10 + 6 * repair, repair);
  if (ops.getRunModuleBonuses().repairSwarm) repairCarrier(14, 1);
});

/** Pays the salvage refinery's coins for a cleared sector. They are included in the sector report. */
export function earnSalvage(): void {
  const salvage = getWarUpgradeLevel("salvage");
  if (salvage > 0) earnCoins(20 + 18 * salvage + 3 * run.levelIndex);
}

on("runStarted", () => {
  lastAt.missile = lastAt.repair = lastAt.laser = runNow();
  phases = new WeakMap();
  reported = new WeakSet();
  disarmAbilityBlast();
  ops.showBanner({
    id: "carrierWarBanner",
    about: "run",
    title: "Carrier War Systems Online",
    color: "#ff7a1a",
    ms: 1250,
  });
});
