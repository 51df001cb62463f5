/** Which power-ups are active. Their time only runs while the player fights, not in menus or countdowns. */
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { type PowerUpId, powerUp } from "./power-ups.data";

let fightMs = 0;
/** When each power-up ends, in fight time. */
const endsAt = new Map<PowerUpId, number>();

/** Milliseconds of fighting since the run began. */
export const fightTime = () => fightMs;

/** Counts one simulation step of fighting. */
export function countFightStep(): void {
  fightMs += SIMULATION_STEP_MS;
}

/** The remaining time of a power-up in ms, 0 if it isn't active. */
export const timeLeft = (id: PowerUpId) => Math.max(0, Math.round((endsAt.get(id) ?? 0) - fightMs));

export const isOn = (id: PowerUpId) => timeLeft(id) > 0;

/** Activates a power-up. If it is already active, its time starts over. */
export function turnOn(id: PowerUpId): void {
  endsAt.set(id, fightMs + powerUp(id).duration);
}

export function turnOff(id: PowerUpId): void {
  endsAt.delete(id);
}

export function resetPowerUps(): void {
  fightMs = 0;
  endsAt.clear();
}
