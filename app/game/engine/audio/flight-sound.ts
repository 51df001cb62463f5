/** One shot's sound on its way: noises that grow duller and quieter with the distance, and move with the shot. */
import { clamp01 } from "../../core/values/rounding";
import { FLIGHT_SOUNDS, type FlightSound } from "./flight-sounds.data";
import { Follower } from "./follower";
import { noise, noiseOffset } from "./noise";

const RISE = 0.03;
const EASE = 0.03;

/** Its nodes serve one shot after another; only what makes the noise is new each time. */
export class FlightSoundVoice {
  readonly id: string;
  readonly #output: AudioNode;
  readonly #out: GainNode;
  readonly #panner: StereoPannerNode;
  #volume: Follower;
  readonly #pan: Follower;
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
    this.#volume = new Follower(this.#out.gain, EASE);
    this.#pan = new Follower(this.#panner.pan, EASE, 1);

    const { layers } = FLIGHT_SOUNDS.get(id) ?? (FLIGHT_SOUNDS.get("pulse") as FlightSound);
    this.#layers = layers.map(({ noise: colour, filter: type, cutoff, q, volume }) => {
      const filter = new BiquadFilterNode(context, { type, frequency: cutoff, Q: q });
      filter.connect(new GainNode(context, { gain: volume })).connect(this.#out);
      return { colour, filter, cutoff, follower: new Follower(filter.frequency, EASE) };
    });
  }

  start(at: number, level = 1): this {
    const { context } = this.#output;
    this.#level = level;
    this.#panner.connect(this.#output);
    this.#volume = new Follower(this.#out.gain, EASE);
    this.#out.gain.setValueAtTime(0.0001, at);
    this.#out.gain.linearRampToValueAtTime(level, at + RISE);
    this.#sources = this.#layers.map(({ colour, filter }) => {
      const source = new AudioBufferSourceNode(context, { buffer: noise(context, colour), loop: true });
      source.connect(filter);
      source.start(at, noiseOffset());
      return source;
    });
    return this;
  }

  /** Distance 1 is the farthest that is heard to change; -1 is left, 1 is right. */
  set(at: number, distance: number, side = 0): void {
    const far = clamp01(distance);
    this.#volume.follow(this.#level * (1 - 0.65 * far), at);
    this.#pan.follow(Math.min(0.8, Math.max(-0.8, side)), at);
    for (const { cutoff, follower } of this.#layers) follower.follow(cutoff * (1 - 0.45 * far), at);
  }

  /** Fades out. Afterwards, when `whenFree` is called, it may start again. */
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
