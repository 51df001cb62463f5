/** The mission Cargo Escort: a drone crosses the deck, and meteors that land near it damage it. */
import { Vector3 } from "three";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import type { VirizaRecord } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { random, randomBetween } from "../../core/values/random";
import { emitEnergyRing, emitGlowFlash, emitParticles, emitShockwave } from "../../engine/effects/emitters";
import { schedule } from "../../engine/effects/timed-effects";
import { drawCargo, drawRoute } from "./cargo-drone";
import { Mission } from "./mission";

/** Meteors that land within this distance damage the drone. */
const DANGER_RADIUS = 2.6;
const CROSSING_MS = 42_000;
/** It starts and ends this far from the middle of the deck, just beyond its edges. */
const START_DISTANCE = 12.5;
const HEIGHT = 1.1;
const HIT_FLASH_MS = 400;

/**
 * `onWaveEnd()` is inherited, so a drone that is still on its way when the wave ends also wins.
 */
export class CargoEscort extends Mission {
  hp = 3;
  /** How far it has come, from 0 to 1. */
  t = 0;
  readonly from: Vector3;
  readonly to: Vector3;
  readonly at = new Vector3();
  private isVisible = true;
  private time = 0;
  private lastHitAt = Number.NEGATIVE_INFINITY;

  constructor() {
    super("escort");
    const z = randomBetween(-5, 5);
    const side = random() < 0.5 ? -1 : 1;
    // `side` picks the direction. With side 1 and z = 5, the drone flies from (-12.5, 5) to (12.5,
    // -3), so its route slants across the deck.
    this.from = new Vector3(-START_DISTANCE * side, HEIGHT, z);
    this.to = new Vector3(START_DISTANCE * side, HEIGHT, -0.6 * z);
    this.at.copy(this.from);
  }

  override step(): void {
    // This clock also runs on after the mission is decided, so that a hit flash can still fade
    // while the drone is visible.
    this.time += SIMULATION_STEP_MS;
    if (this.state === "active") this.t = Math.min(1, this.t + SIMULATION_STEP_MS / CROSSING_MS);
    // `lerpVectors` overwrites `at` and returns it, so the bobbing of up to 0.08 is added to a
    // fresh height in each step and doesn't add up.
    this.at.lerpVectors(this.from, this.to, this.t).y += 0.08 * Math.sin(0.003 * this.time);
    if (this.t >= 1) this.win();
  }

  override onDeckHit({ mesh: { position } }: VirizaRecord): void {
    const { at } = this;
    // Only the distance across the deck counts, not the height. A hit at exactly 2.6 is already
    // out of range.
    if (Math.hypot(position.x - at.x, position.z - at.z) >= DANGER_RADIUS) return;
    this.hp--;
    this.lastHitAt = this.time;
    emitParticles(at, 12, 0xff6a3a, true);
    shakeCamera(0.12);
    if (this.hp <= 0) this.lose("The cargo drone was destroyed");
  }

  override win(): void {
    // The base class has the same check, but its return wouldn't stop this method. `step()` calls
    // it again in each step once `t` is 1, which would repeat the shockwave.
    if (this.state !== "active") return;
    super.win();
    emitShockwave(this.at, 0x7dff9a);
    // The drone stays visible for a moment under the shockwave; after a loss it vanishes at once.
    schedule(600, () => this.clear());
  }

  override lose(reason: string): void {
    super.lose(reason);
    emitGlowFlash(this.at, 0xff8a3a, 1.2, 18);
    emitParticles(this.at, 26, 0xffb02e, true);
    emitEnergyRing(this.at, 0xff8a3a, 0.8, 0.07);
    this.clear();
  }

  override clear(): void {
    // A flag is enough, because the shapes are drawn anew in each frame.
    this.isVisible = false;
  }

  override draw(): void {
    if (!this.isVisible) return;
    // 100 ms after a hit this is 0.75. Before the first hit `lastHitAt` is minus infinity, which
    // gives 0.
    const hitFlash = Math.max(0, 1 - (this.time - this.lastHitAt) / HIT_FLASH_MS);
    drawRoute(this.from, this.to, this.at, DANGER_RADIUS, hitFlash, this.time);
    drawCargo(this.at, this.to, hitFlash, this.time);
  }

  progress = () => `Cargo ${Math.max(0, this.hp)}/3 hull - ${Math.round(100 * this.t)}% of the way`;
  fraction = () => this.t;
}
