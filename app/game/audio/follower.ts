/** Parameters that follow the game in every step: each is only touched when its goal has moved. */

/** Smallest change worth telling the audio graph, as a share of the value. */
const NOTICEABLE = 0.004;

export class Follower {
  readonly #param: AudioParam;
  /** Seconds for most of the way. */
  readonly #time: number;
  #goal = Number.NaN;

  constructor(param: AudioParam, time: number) {
    this.#param = param;
    this.#time = time;
  }

  follow(goal: number, now: number): void {
    if (Math.abs(goal - this.#goal) <= NOTICEABLE * Math.abs(goal)) return;
    this.#goal = goal;
    this.#param.setTargetAtTime(goal, now, this.#time);
  }
}
