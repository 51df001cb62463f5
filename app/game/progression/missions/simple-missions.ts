/** Missions that only count: strikes on the deck, rammers shot down, and an untouched hull. */

import { spawnKind } from "../../combat/meteors/meteor-kinds/kinds";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { run } from "../../core/state/run";
import { Mission } from "./mission";

export class HoldTheLine extends Mission {
  hits = 0;
  readonly max = 3 + Math.floor((run.levelIndex + 1) / 10);

  constructor() {
    super("hold");
  }

  override get intro(): string {
    return `No more than ${this.max} meteors may hit the deck this wave.`;
  }

  override onDeckStrike(): void {
    this.hits++;
    if (this.hits > this.max) this.lose("Too many meteors hit the deck");
  }

  progress = () => `${this.hits}/${this.max} meteors on the deck`;
  share = () => this.hits / this.max;
}

/** The sky always has so many rammers, so that the hunt can be won. */
const LEAST_RAMMERS = 2;
const FIRST_LOOK_MS = 2500;
const NEXT_LOOK_MS = 5200;

export class RammerHunt extends Mission {
  kills = 0;
  readonly need = 4;
  private wait = FIRST_LOOK_MS;

  constructor() {
    super("rammers");
  }

  override step(): void {
    if (this.state !== "active") return;
    this.wait -= SIMULATION_STEP_MS;
    if (this.wait <= 0) this.callRammer();
  }

  callRammer(): void {
    this.wait = NEXT_LOOK_MS;
    const rammers = run.obstacles.filter(({ __mt: kind }) => kind?.id === "rammer");
    if (rammers.length < LEAST_RAMMERS) spawnKind("rammer");
  }

  override onRammerDown(): void {
    this.kills++;
    if (this.kills >= this.need) this.win();
  }

  override judge(): void {
    this.lose(this.progress());
  }

  progress = () => `${this.kills}/${this.need} Rammers destroyed`;
  share = () => this.kills / this.need;
}

export class Untouchable extends Mission {
  constructor() {
    super("untouched");
  }

  override onHullLoss(): void {
    this.lose("Your hull was hit");
  }

  progress = () => (this.state === "failed" ? "Hull was hit" : "No hull damage yet");
  share = () => (this.state === "failed" ? 0 : 1);
}
