import { getHero } from "../../core/state/lookups";
import { HANDLING_ROWS, type HullNumbers } from "./hull-handling.data";

export interface Handling extends HullNumbers {
  /** Factor on the wanted velocity that gives every hull the scout's top speed. */
  speedNorm: number;
  /** The velocity that a dash adds. */
  dashImpulse: number;
  text: string;
}

const TEXTS = {
  Balanced: "Balanced handling",
  Agile: "Agile: tight turns, quick dash",
  Heavy: "Heavy: big momentum, long dash",
};

/** What a step leaves of the velocity of a ship that nobody steers. */
const glide = ({ accel, drag }: HullNumbers) => (1 - accel) * drag;
/** The share of the wanted velocity that a held direction settles at. */
const steady = (hull: HullNumbers) => (hull.accel * hull.drag) / (1 - glide(hull));

function derive(hull: HullNumbers): Handling {
  return Object.freeze({
    ...hull,
    speedNorm: steady(HANDLING_ROWS.scout) / steady(hull),
    dashImpulse: hull.dashDist * (1 - glide(hull)),
    text: TEXTS[hull.cls],
  });
}

/** The handling of every hull by its id. */
export const HANDLING: Readonly<Record<string, Handling>> = Object.freeze(
  Object.fromEntries(Object.entries(HANDLING_ROWS).map(([id, hull]) => [id, derive(hull)])),
);

/** How a hull flies, by default the flown one; an unknown one flies like the scout. */
export function handling(heroId = getHero().id): Handling {
  return HANDLING[heroId] ?? (HANDLING.scout as Handling);
}
