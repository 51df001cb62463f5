/**
 * The sound of a projectile in flight: filtered noise that gets duller and quieter with distance and pans with the
 * shot.
 */
import { clamp01 } from "../../core/values/math";
import { FLIGHT_SOUNDS, type FlightSound } from "./flight-sounds.data";
import { noise, noiseOffset } from "./noise";
import { SmoothedParam } from "./smoothed-param";

/** Fade-in, in seconds. */
const ATTACK = 0.03;
/** Time constant of parameter changes, in seconds. */
const EASE = 0.03;

/**
 * The nodes are reused from shot to shot. Only the buffer sources are new each time, since they can start only once.
 */
export class FlightSoundVoice {
  readonly id: string;
  readonly #output: AudioNode;
  readonly #out: GainNode;
  readonly #panner: StereoPannerNode;
  #volume: SmoothedParam;
  readonly #pan: SmoothedParam;
  readonly #layers;
  #sources: AudioBufferSourceNode[] = [];
  #level = 1;

  constructor(output: AudioNode, id: string) {
    const { context } = output;
    this.id = id;
    this.#output = output;
    this.#out = new GainNode(context, { gain: 0 });
    this.#panner = new StereoPannerNode(context);
    this.#out.connect(this.#panner);
    this.#volume = new SmoothedParam(this.#out.gain, EASE);
    this.#pan = new SmoothedParam(this.#panner.pan, EASE, 1);

    const { layers } = FLIGHT_SOUNDS.get(id) ?? (FLIGHT_SOUNDS.get("pulse") as FlightSound);
    this.#layers = layers.map(({ noise: colour, filter: type, cutoff, q, volume }) => {
      const filter = new BiquadFilterNode(context, { type, frequency: cutoff, Q: q });
      filter.connect(new GainNode(context, { gain: volume })).connect(this.#out);
      return { colour, filter, cutoff, param: new SmoothedParam(filter.frequency, EASE) };
    });
  }

  start(at: number, level = 1): this {
    const { context } = this.#output;
    this.#level = level;
    this.#panner.connect(this.#output);
    this.#volume = new SmoothedParam(this.#out.gain, EASE);
    this.#out.gain.setValueAtTime(0.0001, at);
    this.#out.gain.linearRampToValueAtTime(level, at + ATTACK);
    this.#sources = this.#layers.map(({ colour, filter }) => {
      const source = new AudioBufferSourceNode(context, { buffer: noise(context, colour), loop: true });
      source.connect(filter);
      source.start(at, noiseOffset());
      return source;
    });
    return this;
  }

  /** Distance 0 is at the ship, 1 and more sounds equally far. Side -1 is left, 1 is right. */
  set(at: number, distance: number, side = 0): void {
    const far = clamp01(distance);
    this.#volume.moveTo(this.#level * (1 - 0.65 * far), at);
    this.#pan.moveTo(Math.min(0.8, Math.max(-0.8, side)), at);
    for (const { cutoff, param } of this.#layers) param.moveTo(cutoff * (1 - 0.45 * far), at);
  }

  /** Fades out, then calls `whenFree`. From then on the voice can be started again. */
  stop(at: number, fade = 0.04, whenFree?: () => void): void {
    this.#out.gain.cancelScheduledValues(at);
    this.#out.gain.setTargetAtTime(0.0001, at, fade / 3);
    for (const source of this.#sources) source.stop(at + 2 * fade);
    const [first] = this.#sources;
    if (!first) return;
    first.onended = () => {
      this.#panner.disconnect();
      whenFree?.();
    };
  }
}
