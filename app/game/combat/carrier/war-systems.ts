/** What the carrier's upgrades do in the fight, and how it answers a boss: missiles, repairs, a laser, its radar. */

import { speak } from "../../core/browser/spoken";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { earnCoins } from "../../core/state/earnings";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { hitThreat, nearestThreat } from "./strikes";
import { getWarUpgradeLevel } from "./upgrades";
import { CYAN, GREEN, ORANGE, showLaser, showPhaseRise, showRepair, showStrike, trackBoss } from "./war-looks";
import { disarm, stepPayload } from "./war-modules";

const MISSILE_RANGE = 14;
const LASER_RANGE = 11;
const LASER_GAP = 900;

/** When each system last acted, as `runNow()` tells it: a countdown brings the next time nearer, a menu doesn't. */
const lastAt = { missile: 0, repair: 0, laser: 0 };

/** Whether a system is due; it begins a new interval, whatever it finds to do. */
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
  if (repair > 0 && isDue("repair", Math.max(2600, 7200 - 800 * repair))) mend(8 + 7 * repair, repair);
  if (ops.getRunModuleBonuses().droneLaser && isDue("laser", LASER_GAP)) fireLaser();
  stepPayload(now);
  for (const enemy of run.enemies) if (enemy.isBoss) watchBoss(enemy);
}

function launchMissile(level: number): void {
  const target = nearestThreat(MISSILE_RANGE);
  if (!target) return;
  showStrike(target.mesh.position, shipSeenAt(), level);
  playPitchDrop(420, 70, 0.32, 0.05);
  hitThreat(target, 12 + 7 * level, ORANGE);
}

function fireLaser(): void {
  const target = nearestThreat(LASER_RANGE);
  if (!target) return;
  showLaser(target.mesh.position);
  hitThreat(target, 5 + 0.4 * run.levelIndex, CYAN);
}

function mend(amount: number, level: number): void {
  ops.repairCarrierIntegrity(amount, false);
  showRepair(GREEN, level);
}

/** The phase in which each boss was last seen, and those that the radar has reported. */
let phases = new WeakMap<EnemyRecord, number>();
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
  showPhaseRise(boss, boss.phase);
  if (ops.getRunModuleBonuses().repairSwarm) mend(10, 1);
}

/** A boss whose health falls by another way than a hit calls raiders of the carrier war, and the carrier gathers itself. */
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

/** Whoever closes a wave may be held back: repairs come only with the break that follows. */
on("waveCleared", () => {
  const repair = getWarUpgradeLevel("repair");
  if (repair > 0) mend(10 + 6 * repair, repair);
  if (ops.getRunModuleBonuses().repairSwarm) mend(14, 1);
});

/** The refinery's coins are part of what the sector is said to have brought. */
export function earnSalvage(): void {
  const salvage = getWarUpgradeLevel("salvage");
  if (salvage > 0) earnCoins(20 + 18 * salvage + 3 * run.levelIndex);
}

on("runStarted", () => {
  lastAt.missile = lastAt.repair = lastAt.laser = runNow();
  phases = new WeakMap();
  reported = new WeakSet();
  disarm();
  ops.showBanner({
    id: "carrierWarBanner",
    about: "run",
    title: "Carrier War Systems Online",
    color: "#ff7a1a",
    ms: 1250,
  });
});
