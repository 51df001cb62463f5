/** Sector anomalies: now and then, for a few seconds, a wave plays by another rule. */
import { define, ops } from "../core/operations";
import { randomBetween } from "../core/random";
import type { DangerEventRecord } from "../core/records";
import { run } from "../core/run";
import { speak } from "../core/spoken";
import { DANGER_EVENT_TYPES, type DangerEventRow } from "../core/tables";

declare module "../core/operations" {
  interface Operations {
    /** One step of the sector's anomalies. */
    updateDangerEvent(now: number): void;
  }
}

/** Milliseconds of quiet after an anomaly. */
const QUIET = [18_000, 30_000] as const;
/** Milliseconds between two repairs of a Shield Current. */
const REPAIR_GAP = 1300;

// Each step does at most one thing: start an anomaly, end it, or repair during a Shield Current.
// Because the end sets the next start at least 18 seconds ahead, two anomalies can't overlap or
// follow each other directly.
define("updateDangerEvent", (now) => {
  const event = run.currentDangerEvent;
  if (!event) {
    if (now >= run.nextDangerEventAt) begin(now);
  } else if (now >= event.endsAt) {
    run.currentDangerEvent = null;
    run.nextDangerEventAt = now + randomBetween(...QUIET);
    speak("Sector anomaly cleared.", 1100);
  } else if (event.id === "shieldCurrent" && now - (event.lastPulseAt ?? 0) > REPAIR_GAP) {
    mendCarrier(event, now);
  }
});

function begin(now: number): void {
  // Level 2, wave 3 and 65,400 ms give 2 + 3 + 65 = 70. The remainder by the table's length then
  // picks the row, so the choice moves on by one row per second.
  const number = run.levelIndex + run.waveIndex + Math.floor(now / 1000);
  const row = DANGER_EVENT_TYPES[number % DANGER_EVENT_TYPES.length] as DangerEventRow;
  // The row is copied because mendCarrier writes lastPulseAt to the event, which must not end up
  // in the shared table.
  run.currentDangerEvent = { ...row, startedAt: now, endsAt: now + row.duration };
  speak(`${row.name}: ${row.description}`, 2400);
  // Without the padding, a colour with a small red part would lose digits: 0x00ff88 becomes
  // "ff88", then "#00ff88".
  const color = `#${row.color.toString(16).padStart(6, "0")}`;
  ops.showBanner({ id: "sectorAnomaly", about: "mission", title: row.name, text: row.description, color, ms: 2400 });
  ops.emitEnergyRing({ x: 0, y: 0.5, z: 0 }, row.color, 1.2, 0.06);
  const isRaid = row.id === "raiderSignal";
  ops.playNoiseBurst(0.14, 0.09, isRaid ? 1800 : 900, "bandpass");
  if (isRaid) ops.spawnEnemyShip(now, false, "charger");
}

function mendCarrier(event: DangerEventRecord, now: number): void {
  event.lastPulseAt = now;
  // Levels 0 to 3 repair 3 points, levels 4 to 7 repair 4.
  ops.repairCarrierIntegrity(3 + Math.floor(run.levelIndex / 4), false);
  const anywhere = () => randomBetween(-2.5, 2.5);
  ops.emitParticles({ x: anywhere(), y: 0.25, z: anywhere() }, 3, event.color, true);
}
