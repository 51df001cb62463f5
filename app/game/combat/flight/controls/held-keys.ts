/** Tracks which keys are held down, and the movement input that results from them. */
import { run } from "../../../core/state/run";
import { stickMovement } from "../stick-movement";
import { actionDefinitions, type MovementKey } from "./actions.data";
import { settings } from "./bindings";

/**
 * Codes of all keys that are held down. An action triggers once per press; a movement lasts while one of its keys is
 * held.
 */
export const downCodes = new Set<string>();

/** The arrow keys always move the ship, whatever the bindings are. */
export const ARROW_MOVE: Readonly<Record<string, MovementKey>> = {
  ArrowUp: "w",
  ArrowLeft: "a",
  ArrowDown: "s",
  ArrowRight: "d",
};

const ARROW_FOR = Object.fromEntries(Object.entries(ARROW_MOVE).map(([code, key]) => [key, code]));

export function holdMovement(key: MovementKey, code: string): void {
  downCodes.add(code);
  run.keys[key] = true;
}

/** Handles a released key. The movement continues if its other key is still held. */
export function releaseKey(code: string): void {
  downCodes.delete(code);
  for (const row of actionDefinitions) {
    if (!("movementKey" in row)) continue;
    const bound = settings.bindings[row.id];
    const arrow = ARROW_FOR[row.movementKey] ?? "";
    if (code === bound || code === arrow) run.keys[row.movementKey] = downCodes.has(bound) || downCodes.has(arrow);
  }
}

/** Drops all movement input until the next key press or stick movement. */
export function clearMovement(): void {
  Object.assign(stickMovement, { x: 0, y: 0, active: false });
  for (const key of Object.values(ARROW_MOVE)) run.keys[key] = false;
  downCodes.clear();
}
