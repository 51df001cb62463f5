/** Sector anomalies: events of a few seconds that change a wave's rules, such as a solar flare. */
import { cssColour } from "../../core/browser/css-colour";
import { speak } from "../../core/browser/speak";
import { define, ops } from "../../core/operations";
import type { DangerEventRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { DANGER_EVENT_TYPES, type DangerEventRow } from "../../core/tables";
import { random, randomBetween } from "../../core/values/random";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { spawnSupportPickup } from "./support";

declare module "../../core/operations" {
  interface Operations {
    /** Runs a simulation step of the sector's anomalies. */
    updateDangerEvent(now: number): void;
  }
}

/** The pause after an anomaly, at least and at most. */
const PAUSE_MS = [18_000, 30_000] as const;
/** A Shield Current repairs the carrier this often. */
const REPAIR_GAP_MS = 1300;
/** An anomaly shows an effect on the deck this often. */
const EFFECT_GAP_MS = 900;

let lastEffectAt = Number.NEGATIVE_INFINITY;

define("updateDangerEvent", (now) => {
  const event = run.currentDangerEvent;
  if (!event) {
    if (now >= run.nextDangerEventAt) begin(now);
  } else if (now >= event.endsAt) {
    run.currentDangerEvent = null;
    run.nextDangerEventAt = now + randomBetween(...PAUSE_MS);
    speak("Sector anomaly cleared.", 1100);
  } else if (event.id === "shieldCurrent" && now - (event.lastPulseAt ?? 0) > REPAIR_GAP_MS) {
    repairCarrier(event, now);
  }
  if (run.currentDangerEvent) showEffect(run.currentDangerEvent, now);
});

function begin(now: number): void {
  const number = run.levelIndex + run.waveIndex + Math.floor(now / 1000);
  // In a squad the host moves the meteors, so a client's gravity shear would have no effect.
  const rows = DANGER_EVENT_TYPES.filter(({ id }) => id !== "gravityShear" || !ops.isSquadClient());
  const row = rows[number % rows.length] as DangerEventRow;
  const event = { ...row, startedAt: now, endsAt: now + row.duration };
  run.currentDangerEvent = event;
  speak(`${row.name}: ${row.description}`, 2400);
  ops.showBanner({
    id: "sectorAnomaly",
    about: "mission",
    title: row.name,
    text: row.description,
    color: cssColour(row.color),
    ms: 2400,
    isTrue: () => run.currentDangerEvent === event,
  });
  emitEnergyRing({ x: 0, y: 0.5, z: 0 }, row.color, 1.2, 0.06);
  const isRaid = row.id === "raiderSignal";
  playNoiseBurst(0.14, 0.09, isRaid ? 1800 : 900, "bandpass");
  emitEnergyRing({ x: 0, y: 0.55, z: 0 }, row.color, 1.7, 0.075);
  if (isRaid) for (const role of ["charger", "sniper"] as const) ops.spawnEnemyShip(now, false, role);
  if (row.id === "salvageWindow") spawnSupportPickup();
}

/** Shows an effect somewhere on the deck. A raider signal may also bring another raider. */
function showEffect({ id, color }: DangerEventRecord, now: number): void {
  if (now - lastEffectAt < EFFECT_GAP_MS) return;
  lastEffectAt = now;
  const spot = { x: randomBetween(-3.6, 3.6), y: 0.28, z: randomBetween(-3.6, 3.6) };
  emitParticles(spot, 4, color, true);
  if (id === "solarFlare") emitGlowFlash(spot, color, 0.36, 10);
  else if (id === "gravityShear") emitEnergyRing(spot, color, 0.35, 0.018);
  else if (id === "raiderSignal" && random() < 0.22 && run.enemies.length < 5) {
    ops.spawnEnemyShip(now, false, "fighter");
  }
}

function repairCarrier(event: DangerEventRecord, now: number): void {
  event.lastPulseAt = now;
  ops.repairCarrierIntegrity(3 + Math.floor(run.levelIndex / 4), false);
  const anywhere = () => randomBetween(-2.5, 2.5);
  emitParticles({ x: anywhere(), y: 0.25, z: anywhere() }, 3, event.color, true);
}
