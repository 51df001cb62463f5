/** Updates the engine loop every step, and emits a visible thruster burst when the ship accelerates hard. */
import { Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { type HeroRow, SHIP_ACCELERATION_SOUNDS } from "../../core/tables";
import { emitEnergyRing, emitParticles } from "../effects/emitters";
import { updateEngineLoop } from "./engine-sound";

const BURST_GAP_MS = 700;
let lastBurstAt = Number.NEGATIVE_INFINITY;
let lastSpeed = 0;

/** Updates engine sound and thruster burst for one simulation step; speed in units per step. */
export function updateAccelerationAudio(now: number, hero: HeroRow, desiredSpeed: number): void {
  updateEngineLoop(hero, desiredSpeed);
  const speed = run.playerVelocity?.length() ?? 0;
  const isThrusting = run.gameRunning && desiredSpeed > 0.025 && speed - lastSpeed > 0.004;
  lastSpeed = speed;
  if (!isThrusting || now - lastBurstAt <= BURST_GAP_MS) return;
  lastBurstAt = now;
  emitShipAccelerationEffect(hero, Math.min(1, Math.max(0.2, speed / 0.2)));
}

const behind = new Vector3();

function emitShipAccelerationEffect({ id, radius }: HeroRow, strength: number): void {
  const color = services.VirizaShipColors?.trailColor() || SHIP_ACCELERATION_SOUNDS[id].burstColor;
  behind
    .copy(run.playerVelocity)
    .setLength(-0.82 * radius)
    .add(visibleShipPosition());
  emitParticles(behind, Math.ceil(5 + 11 * strength), color, true);
  if (strength > 0.5) emitEnergyRing(behind, color, radius * (0.24 + 0.18 * strength), 0.025 + 0.018 * strength);
}

exposeToConsole({ updateAccelerationAudio });
