/** The missions without objects of their own: Hold the Line, Rammer Hunt and Untouchable. */

import { spawnKind } from "../../combat/meteors/meteor-kinds/kinds";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { run } from "../../core/state/run";
import { Mission } from "./mission";

export class HoldTheLine extends Mission {
  hits = 0;
  /**
   * Fixed when the mission starts, with one more hit allowed for every ten sectors: levelIndex 0
   * gives 3 + floor(1 / 10) = 3, and levelIndex 9 gives 3 + floor(10 / 10) = 4.
   */
  readonly max = 3 + Math.floor((run.levelIndex + 1) / 10);

  constructor() {
    super("hold");
  }

  /**
   * A getter, because the number depends on the run. `max` is only set once super() has returned,
   * so the base constructor can't read this text yet.
   */
  override get intro(): string {
    return `No more than ${this.max} meteors may hit the deck this wave.`;
  }

  override onDeckHit(): void {
    this.hits++;
    // Reaching the limit is still fine: with a max of 3, the fourth hit loses.
    if (this.hits > this.max) this.lose("Too many meteors hit the deck");
  }

  progress = () => `${this.hits}/${this.max} meteors on the deck`;
  fraction = () => this.hits / this.max;
}

/** If fewer rammers are in the sky, another one spawns, so that the mission can be won. */
const MIN_RAMMERS = 2;
const FIRST_CHECK_MS = 2500;
const CHECK_INTERVAL_MS = 5200;

export class RammerHunt extends Mission {
  kills = 0;
  readonly need = 4;
  private nextCheckMs = FIRST_CHECK_MS;

  constructor() {
    super("rammers");
  }

  override step(): void {
    if (this.state !== "active") return;
    // Counts simulation steps rather than clock time, so the wait only passes while the mission is
    // stepped.
    this.nextCheckMs -= SIMULATION_STEP_MS;
    if (this.nextCheckMs <= 0) this.spawnRammerIfNeeded();
  }

  spawnRammerIfNeeded(): void {
    // Restarted even if nothing spawns. A direct call, as when the service starts this mission,
    // therefore also puts off the next timed check.
    this.nextCheckMs = CHECK_INTERVAL_MS;
    const rammers = run.obstacles.filter(({ __mt: kind }) => kind?.id === "rammer");
    if (rammers.length < MIN_RAMMERS) spawnKind("rammer");
  }

  override onRammerDown(): void {
    this.kills++;
    if (this.kills >= this.need) this.win();
  }

  /**
   * Called only while the mission is undecided, so a hunt already won isn't turned into a loss
   * here.
   */
  override onWaveEnd(): void {
    this.lose(this.progress());
  }

  progress = () => `${this.kills}/${this.need} Rammers destroyed`;
  fraction = () => this.kills / this.need;
}

export class Untouchable extends Mission {
  constructor() {
    super("untouched");
  }

  override onHullLoss(): void {
    this.lose("Your hull was hit");
  }

  progress = () => (this.state === "failed" ? "Hull was hit" : "No hull damage yet");
  fraction = () => (this.state === "failed" ? 0 : 1);
}
