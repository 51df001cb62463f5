/** The keys that are down, and the movement that they ask for. */
import { run } from "../../../core/state/run";
import { stickMovement } from "../stick-movement";
import { actionDefinitions, type MovementKey } from "./actions.data";
import { settings } from "./bindings";

/** Codes of the keys that are down: a key that is held acts once, and a movement lasts while either of its keys is down. */
export const downCodes = new Set<string>();

/** The arrows always move, whatever is bound. */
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

/** A key was let go; its movement goes on while the other key for it is down. */
export function releaseKey(code: string): void {
  downCodes.delete(code);
  for (const row of actionDefinitions) {
    if (!("movementKey" in row)) continue;
    const bound = settings.bindings[row.id];
    const arrow = ARROW_FOR[row.movementKey] ?? "";
    if (code === bound || code === arrow) run.keys[row.movementKey] = downCodes.has(bound) || downCodes.has(arrow);
  }
}

/** Nothing moves the ship any more until a key or the stick is touched again. */
export function clearMovement(): void {
  Object.assign(stickMovement, { x: 0, y: 0, active: false });
  for (const key of Object.values(ARROW_MOVE)) run.keys[key] = false;
  downCodes.clear();
}
