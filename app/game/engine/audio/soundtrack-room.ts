/** The room that the soundtrack plays in: its bus with a reverb and an echo, live or drawn offline. */
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { INSTRUMENTS, pitchOf } from "./instruments";
import { playLayer } from "./layers";
import { vary } from "./noise";
import { type Mood, notesAt, stepLength } from "./soundtrack-score";

const COMPRESSOR = { threshold: -18, knee: 12, ratio: 3, attack: 0.01, release: 0.25 };
const REVERB_SECONDS = 2.6;
const REVERB_SECONDS_LITE = 0.9;
/** The echo answers three steps later, between the beats. */
const ECHO_STEPS = 3;

/**
 * Each note goes dry into the bus and, through its sends, into the reverb and the echo. Both
 * effects return to the same bus, so the compressor works on the sum.
 */
export class SoundtrackRoom {
  readonly #bus: GainNode;
  readonly #reverb: ConvolverNode;
  readonly #echo: DelayNode;
  readonly #sends = new Map<string, GainNode>();

  constructor(output: AudioNode) {
    const { context } = output;
    this.#bus = new GainNode(context, { gain: 0.9 });
    this.#bus.connect(new DynamicsCompressorNode(context, COMPRESSOR)).connect(output);

    this.#reverb = new ConvolverNode(context, { buffer: hall(context) });
    this.#reverb.connect(new GainNode(context, { gain: 0.32 })).connect(this.#bus);

    // The delay starts at three steps of 0.15 s, the length at 100 bpm; the maximum leaves room
    // for slower moods.
    this.#echo = new DelayNode(context, { maxDelayTime: 1.5, delayTime: 0.45 });
    const damping = new BiquadFilterNode(context, { frequency: 2600 });
    this.#echo.connect(damping);
    // Feedback loop: each repeat returns at 0.34 of the one before and passes the lowpass again,
    // so echoes get quieter and duller. A gain of 1 or more would keep them from dying away.
    damping.connect(new GainNode(context, { gain: 0.34 })).connect(this.#echo);
    damping.connect(new GainNode(context, { gain: 0.28 })).connect(this.#bus);
  }

  /** Plays the notes of one step. */
  playStep(index: number, mood: Mood, intensity: number, at: number): void {
    const step = stepLength(mood, intensity);
    const isLite = runtimeProfile.isMobile;
    // Retuned only at the start of a bar, and by a glide, since a jump in delay time can click.
    if (index % 16 === 0) this.#echo.delayTime.setTargetAtTime(ECHO_STEPS * step, at, 0.1);
    for (const note of notesAt(index, mood, intensity)) {
      const { layers, reverb, echo } = INSTRUMENTS[note.part];
      for (const layer of layers(pitchOf(note), { step, intensity, isLite })) {
        const voice = playLayer(this.#bus, layer, at);
        // The layer already plays dry; on mobile the arpeggio just gets no effects.
        if (isLite && note.part === "arpeggio") continue;
        if (reverb) voice.connect(this.#send(this.#reverb, reverb));
        if (echo) voice.connect(this.#send(this.#echo, echo));
      }
    }
  }

  /** One send for each amount, kept: voices come and go. */
  #send(to: ConvolverNode | DelayNode, amount: number): GainNode {
    // The key names the effect too, so equal amounts for reverb and echo get separate sends.
    const key = `${to === this.#echo ? "echo" : "reverb"} ${amount}`;
    let send = this.#sends.get(key);
    if (!send) {
      send = new GainNode(to.context, { gain: amount });
      send.connect(to);
      this.#sends.set(key, send);
    }
    return send;
  }
}

/** The answer of a wide hall to one clap. */
function hall(context: BaseAudioContext): AudioBuffer {
  const seconds = runtimeProfile.isMobile ? REVERB_SECONDS_LITE : REVERB_SECONDS;
  const length = Math.floor(context.sampleRate * seconds);
  const buffer = new AudioBuffer({ numberOfChannels: 2, length, sampleRate: context.sampleRate });
  for (const channel of [0, 1]) {
    const samples = buffer.getChannelData(channel);
    // Each channel draws its own noise, which makes the tail wide. Halfway through, the level is
    // down to 0.5 ** 2.6, about 0.16.
    for (let i = 0; i < length; i++) samples[i] = vary(-1, 1) * (1 - i / length) ** 2.6;
  }
  return buffer;
}
