/** A value of the audio graph that follows the game in every step. Only changes that can be heard are passed on. */

/** Smallest change that can, as a share: half a decibel. */
const NOTICEABLE = 0.05;

export class Follower {
  readonly #param: AudioParam;
  readonly #time: number;
  readonly #span: number;
  #goal = Number.NaN;

  /** The way takes about `time` seconds. Changes are a share of `span`; without one, of the value itself. */
  constructor(param: AudioParam, time: number, span = 0) {
    this.#param = param;
    this.#time = time;
    this.#span = span;
  }

  follow(goal: number, now: number): void {
    if (Math.abs(goal - this.#goal) <= NOTICEABLE * (this.#span || Math.abs(goal))) return;
    this.#goal = goal;
    this.#param.setTargetAtTime(goal, now, this.#time);
  }
}
