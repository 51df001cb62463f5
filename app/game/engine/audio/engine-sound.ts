/** The engine loop of the player's ship: rumble, turbine whine and air noise that follow its speed. */

import { exposeToConsole } from "../../core/console-names";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroRow } from "../../core/tables";
import { SHIP_BASE_SPEED } from "../../core/tables/constants";
import { audibleContext } from "./context";
import { noise } from "./noise";
import { SmoothedParam } from "./smoothed-param";
import { getAudioOutput } from "./sound-outputs";

const LEVEL = 0.32;
/** Seconds until the stopped engines are silent. */
const FADE_OUT = 0.3;

/**
 * Four endless sources are filtered, mixed into one gain and panned on their way to the output.
 * They start in the constructor and run until stop(), and an ended source cannot start again, so
 * an instance serves one stretch of engine sound and is then replaced.
 */
class Engine {
  readonly #out: GainNode;
  readonly #panner: StereoPannerNode;
  readonly #sources: AudioScheduledSourceNode[];
  readonly #params;
  /**
   * Starts at 0, so an engine created while the ship already moves sees its whole speed as a gain
   * in the first update.
   */
  #lastSpeed = 0;
  /** Current thrust, 0 to 1. */
  #boost = 0;

  constructor(output: AudioNode) {
    const { context } = output;
    // The gain of 0 keeps the running sources unheard until the first update moves it towards
    // LEVEL.
    this.#out = new GainNode(context, { gain: 0 });
    this.#panner = new StereoPannerNode(context);
    this.#out.connect(this.#panner).connect(output);

    const loop = (colour: "brown" | "white") =>
      new AudioBufferSourceNode(context, { buffer: noise(context, colour), loop: true });
    const rumble = loop("brown");
    const rumbleFilter = new BiquadFilterNode(context, { type: "lowpass", frequency: 180, Q: 0.9 });
    const rumbleGain = new GainNode(context, { gain: 0.9 });
    rumble.connect(rumbleFilter).connect(rumbleGain).connect(this.#out);

    const whineA = new OscillatorNode(context, { type: "sawtooth", frequency: 95 });
    const whineB = new OscillatorNode(context, { type: "triangle", frequency: 191 });
    const whineFilter = new BiquadFilterNode(context, { type: "bandpass", frequency: 420, Q: 3.5 });
    const whineGain = new GainNode(context, { gain: 0 });
    whineA.connect(whineFilter);
    whineB.connect(whineFilter).connect(whineGain).connect(this.#out);

    const air = loop("white");
    const airFilter = new BiquadFilterNode(context, { type: "highpass", frequency: 2600 });
    const airGain = new GainNode(context, { gain: 0 });
    air.connect(airFilter).connect(airGain).connect(this.#out);

    this.#sources = [rumble, whineA, whineB, air];
    for (const source of this.#sources) source.start(0);
    this.#params = {
      out: new SmoothedParam(this.#out.gain, 0.2),
      pan: new SmoothedParam(this.#panner.pan, 0.15, 1),
      rumble: new SmoothedParam(rumbleGain.gain, 0.08),
      rumbleCutoff: new SmoothedParam(rumbleFilter.frequency, 0.08),
      whine: new SmoothedParam(whineGain.gain, 0.08),
      whineCutoff: new SmoothedParam(whineFilter.frequency, 0.08),
      // The ear notices pitch changes of 1 %, so these get a finer threshold.
      pitchA: new SmoothedParam(whineA.frequency, 0.12, 20),
      pitchB: new SmoothedParam(whineB.frequency, 0.12, 40),
      air: new SmoothedParam(airGain.gain, 0.08),
      airCutoff: new SmoothedParam(airFilter.frequency, 0.08),
    };
  }

  update(topSpeed: number, desiredSpeed: number): void {
    const speed = run.playerVelocity?.length() ?? 0;
    // Thrust needs both a wish to move and a real gain in speed: cruising at a steady speed or
    // being pushed without input does not count.
    const isPushing = desiredSpeed > 0.02 && speed - this.#lastSpeed > 0.002;
    this.#lastSpeed = speed;
    // Thrust jumps to 1 at once and then loses 6 % per step: after 11 steps without a push about
    // half is left.
    this.#boost = Math.max(0.94 * this.#boost, isPushing ? 1 : 0);

    // The floor of 0.05 rules out a division by 0, and speeds above the top count as 1.
    const v = Math.min(1, speed / Math.max(0.05, topSpeed));
    const b = this.#boost;
    const now = this.#out.context.currentTime;
    // This gives 82 Hz at rest, 152 at top speed and 178 with full thrust added.
    const pitch = 82 + 70 * v + 26 * b;
    const params = this.#params;
    params.out.moveTo(LEVEL, now);
    params.pan.moveTo(Math.min(0.6, Math.max(-0.6, stage.player.position.x / 14)), now);
    params.rumble.moveTo(0.05 + 0.07 * v + 0.03 * b, now);
    params.rumbleCutoff.moveTo(150 + 330 * v + 160 * b, now);
    params.whine.moveTo(0.008 + 0.02 * v + 0.014 * b, now);
    params.whineCutoff.moveTo(380 + 900 * v + 400 * b, now);
    params.pitchA.moveTo(pitch, now);
    // Just off the octave: at a pitch of 82 Hz the second voice aims for 164.82 instead of 164,
    // which makes the pair beat slowly.
    params.pitchB.moveTo(2.01 * pitch, now);
    params.air.moveTo(0.05 * v * v, now);
    params.airCutoff.moveTo(2200 + 2600 * v, now);
  }

  stop(): void {
    const now = this.#out.context.currentTime;
    this.#out.gain.cancelScheduledValues(now);
    // With a time constant of 0.05 s, FADE_OUT spans six of them: about 0.25 % of the level is
    // left when the sources end.
    this.#out.gain.setTargetAtTime(0, now, 0.05);
    for (const source of this.#sources) {
      source.stop(now + FADE_OUT);
      source.onended = () => this.#panner.disconnect();
    }
  }
}

/**
 * Null while no loop runs. A stopped engine is let go before its fade ends, so a new one may
 * briefly overlap it.
 */
let engine: Engine | null = null;

export function isEngineRunning(): boolean {
  return engine !== null;
}

/** Starts the engine loop if sound is on. */
export function startEngineLoop(): void {
  const output = audibleContext() && getAudioOutput();
  // An engine that already runs is kept, which lets updateEngineLoop call this in every step.
  if (output) engine ??= new Engine(output);
}

/** Fades the engine loop out. */
export function stopEngineLoop(): void {
  engine?.stop();
  engine = null;
}

/** Updates the engine loop for one simulation step; speed in units per step. */
export function updateEngineLoop(hero: HeroRow, desiredSpeed: number): void {
  if (!run.gameRunning || !audibleContext()) {
    stopEngineLoop();
    return;
  }
  startEngineLoop();
  engine?.update(SHIP_BASE_SPEED * (hero.speed || 1), desiredSpeed);
}

exposeToConsole({ startEngineLoop, stopEngineLoop, updateEngineLoop });
