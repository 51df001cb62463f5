/**
 * An AudioParam that follows a game value every step. Changes too small to hear are skipped, since each one costs time.
 */

/** Smallest audible change, as a fraction: about half a decibel. */
const AUDIBLE_CHANGE = 0.05;

export class SmoothedParam {
  readonly #param: AudioParam;
  readonly #timeConstant: number;
  readonly #range: number;
  #target = Number.NaN;

  /** `timeConstant` is in seconds. Changes are measured against `range`, or against the value itself if it is 0. */
  constructor(param: AudioParam, timeConstant: number, range = 0) {
    this.#param = param;
    this.#timeConstant = timeConstant;
    this.#range = range;
  }

  moveTo(target: number, now: number): void {
    if (Math.abs(target - this.#target) <= AUDIBLE_CHANGE * (this.#range || Math.abs(target))) return;
    this.#target = target;
    this.#param.setTargetAtTime(target, now, this.#timeConstant);
  }
}
