/** One shot's sound on its way: noises that grow duller and quieter with the distance, and move with the shot. */
import { FLIGHT_SOUNDS, type FlightSound } from "./flight-sounds.data";
import { Follower } from "./follower";
import { noise, noiseOffset } from "./noise";

const RISE = 0.03;
const EASE = 0.03;

export class FlightSoundVoice {
  readonly #level: number;
  readonly #out: GainNode;
  readonly #volume: Follower;
  readonly #pan: Follower;
  /**
   * Each layer's unscaled cutoff is kept because set works from it; scaling the filter's present
   * value would darken the sound further on every call.
   */
  readonly #layers: { source: AudioBufferSourceNode; cutoff: number; follower: Follower }[];

  /**
   * An id without an entry falls back to "pulse", so that entry has to exist. Each layer runs
   * through its own filter and gain into one shared gain, then the panner.
   */
  constructor(output: AudioNode, id: string, at: number, level = 1) {
    const { context } = output;
    this.#level = level;
    this.#out = new GainNode(context, { gain: 0 });
    this.#out.gain.setValueAtTime(0.0001, at);
    this.#out.gain.linearRampToValueAtTime(level, at + RISE);
    const panner = new StereoPannerNode(context);
    this.#out.connect(panner).connect(output);
    this.#volume = new Follower(this.#out.gain, EASE);
    this.#pan = new Follower(panner.pan, EASE);

    const { layers } = FLIGHT_SOUNDS.get(id) ?? (FLIGHT_SOUNDS.get("pulse") as FlightSound);
    this.#layers = layers.map(({ noise: colour, filter: type, cutoff, q, volume }) => {
      const source = new AudioBufferSourceNode(context, { buffer: noise(context, colour), loop: true });
      const filter = new BiquadFilterNode(context, { type, frequency: cutoff, Q: q });
      source
        .connect(filter)
        .connect(new GainNode(context, { gain: volume }))
        .connect(this.#out);
      source.start(at, noiseOffset());
      return { source, cutoff, follower: new Follower(filter.frequency, EASE) };
    });
  }

  /** Distance 1 is the farthest that is heard to change; -1 is left, 1 is right. */
  set(at: number, distance: number, side = 0): void {
    // Halfway out, at level 1, the gain goal is 0.675 and a cutoff of 1000 becomes 775. At 1 and
    // beyond, 35% of the level and 55% of the cutoff remain.
    const far = Math.min(1, Math.max(0, distance));
    this.#volume.follow(this.#level * (1 - 0.65 * far), at);
    this.#pan.follow(Math.min(0.8, Math.max(-0.8, side)), at);
    for (const { cutoff, follower } of this.#layers) follower.follow(cutoff * (1 - 0.45 * far), at);
  }

  stop(at: number, fade = 0.04): void {
    // A rise still under way would otherwise work against the fade.
    this.#out.gain.cancelScheduledValues(at);
    this.#out.gain.setTargetAtTime(0.0001, at, fade / 3);
    for (const { source } of this.#layers) {
      // By then six time constants have passed and about 0.25% of the level is left, so the cut
      // makes no click. With the default fade that is 80 ms.
      source.stop(at + 2 * fade);
      source.onended = () => this.#out.disconnect();
    }
  }
}
