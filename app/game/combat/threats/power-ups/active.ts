/** Which power-ups act at present. Their time goes only with the steps of the fight itself. */
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { POWER_UPS, type PowerUpId, powerUp } from "./power-ups.data";

/** Milliseconds of fight in this run, and when each power-up ends. */
const time = { now: 0, ends: new Map<PowerUpId, number>() };

/** Milliseconds of fight since the run began. */
export const fightTime = () => time.now;

export function passStep(): void {
  time.now += SIMULATION_STEP_MS;
}

/** What is left of a power-up, in ms; 0 while it is off. */
export const timeLeft = (id: PowerUpId) => Math.max(0, Math.round((time.ends.get(id) ?? 0) - time.now));

export const isOn = (id: PowerUpId) => timeLeft(id) > 0;

/** Begins it, or begins its time anew. */
export function turnOn(id: PowerUpId): void {
  time.ends.set(id, time.now + powerUp(id).duration);
}

export function turnOff(id: PowerUpId): void {
  time.ends.delete(id);
}

export function forgetAll(): void {
  time.now = 0;
  for (const { id } of POWER_UPS) turnOff(id);
}
