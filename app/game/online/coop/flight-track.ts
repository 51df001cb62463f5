/**
 * Where a teammate's ship is to be drawn: on the way between the places that the service has told of, a moment behind
 * them, so that there is nearly always a next one. What comes late on a bad line bends the way instead of breaking it.
 */
import { shortTurn } from "../../core/values/rounding";

export interface Place {
  x: number;
  z: number;
  yaw: number;
  roll: number;
}

interface Sample extends Place {
  /** When it counts as told, on this page's clock. */
  t: number;
}

/** Ships are drawn as they were so many ms ago. */
export const INTERP_DELAY = 120;
const MOST_SAMPLES = 12;
/** A line that holds words back for longer has stood still: nobody waits for the next time that it does. */
const MOST_WAIT = 250;
/** The share of a shorter way that counts at once, with each place told. */
const EASE = 0.04;
/** Milliseconds in which a ship makes up for two thirds of what it was off its way. */
const CATCH_UP_MS = 160;

/** From one angle to another the short way round. */
export function lerpAngle(from: number, to: number, share: number): number {
  return from + shortTurn(to - from) * share;
}

export class FlightTrack {
  #samples: Sample[] = [];
  /** From the service's clock to this page's: the way that its words take, with some room for late ones. */
  #way = Number.NaN;
  #shortest = Number.POSITIVE_INFINITY;
  /** How far the ship is still off its way. */
  #off: Place = { x: 0, z: 0, yaw: 0, roll: 0 };
  #drawnAt = 0;
  #toldAt = Number.NaN;

  /** Takes a place that was told at `now`. The service's own time of it evens out how long its words were on their way. */
  add(place: Place, now: number, serviceTime = now): void {
    if (serviceTime === this.#toldAt) return; // the ship has not been heard since
    this.#toldAt = serviceTime;
    const way = now - serviceTime;
    this.#shortest = Math.min(this.#shortest + 1, way);
    const eased = Number.isNaN(this.#way) ? way : this.#way + (way - this.#way) * EASE;
    this.#way = Math.min(Math.max(way, eased), this.#shortest + MOST_WAIT);
    const t = Math.max(serviceTime + this.#way, (this.#samples.at(-1)?.t ?? 0) + 1);

    const before = this.#at(this.#drawnAt);
    this.#samples = [...this.#samples, { ...place, t }].slice(-MOST_SAMPLES);
    const after = this.#at(this.#drawnAt);
    if (!before || !after) return;
    this.#off.x += before.x - after.x;
    this.#off.z += before.z - after.z;
    this.#off.yaw += lerpAngle(after.yaw, before.yaw, 1) - after.yaw;
    this.#off.roll += before.roll - after.roll;
  }

  /** The ship's place in the picture at `now`. */
  draw(now: number): Place | undefined {
    const at = now - INTERP_DELAY;
    const rest = Math.exp(-Math.max(0, at - this.#drawnAt) / CATCH_UP_MS);
    this.#drawnAt = at;
    const place = this.#at(at);
    if (!place) return undefined;
    const off = this.#off;
    for (const key of ["x", "z", "yaw", "roll"] as const) {
      off[key] *= rest;
      place[key] += off[key];
    }
    return place;
  }

  /** On the way between two places; before the first and after the last it waits there. */
  #at(time: number): Place | undefined {
    const samples = this.#samples;
    const next = samples.findIndex(({ t }) => t >= time);
    const to = samples.at(next);
    const from = samples[Math.max(0, next - 1)];
    if (!from || !to) return undefined;
    if (next <= 0) return { ...to };
    const share = (time - from.t) / (to.t - from.t);
    return {
      x: from.x + (to.x - from.x) * share,
      z: from.z + (to.z - from.z) * share,
      yaw: lerpAngle(from.yaw, to.yaw, share),
      roll: from.roll + (to.roll - from.roll) * share,
    };
  }
}
