import { getHero } from "../../core/state/lookups";
import { type HeroId, toHeroId } from "../../core/tables";
import { HANDLING_ROWS, type HullNumbers } from "./hull-handling.data";

export interface Handling extends HullNumbers {
  /** Factor on the desired velocity that gives every hull the scout's top speed. */
  speedNorm: number;
  /** Velocity that a dash adds. */
  dashImpulse: number;
  text: string;
}

const TEXTS = {
  Balanced: "Balanced handling",
  Agile: "Agile: tight turns, quick dash",
  Heavy: "Heavy: big momentum, long dash",
};

/** Factor on the velocity per step without any input. */
const coasting = ({ accel, drag }: HullNumbers) => (1 - accel) * drag;
/** Share of the desired velocity that the ship reaches if a direction is held. */
const topSpeedShare = (hull: HullNumbers) => (hull.accel * hull.drag) / (1 - coasting(hull));

function derive(hull: HullNumbers): Handling {
  return Object.freeze({
    ...hull,
    speedNorm: topSpeedShare(HANDLING_ROWS.scout) / topSpeedShare(hull),
    dashImpulse: hull.dashDist * (1 - coasting(hull)),
    text: TEXTS[hull.cls],
  });
}

export const HANDLING = Object.freeze(
  Object.fromEntries(Object.entries(HANDLING_ROWS).map(([id, hull]) => [id, derive(hull)])),
) as Readonly<Record<HeroId, Handling>>;

/** How a hull flies, by default the current one. Unknown ids fly like the scout. */
export function handling(heroId: string = getHero().id): Handling {
  return HANDLING[toHeroId(heroId)];
}
