/** Plays the soundtrack's notes through a bus with reverb and echo, live or into an offline context. */
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { INSTRUMENTS, pitchOf } from "./instruments";
import { vary } from "./noise";
import { type Mood, notesAt, stepLength } from "./soundtrack-score";
import { playLayer } from "./synth";

const COMPRESSOR = { threshold: -18, knee: 12, ratio: 3, attack: 0.01, release: 0.25 };
const REVERB_SECONDS = 2.6;
const REVERB_SECONDS_LITE = 0.9;
/** The echo comes three steps later, so it falls between the beats. */
const ECHO_STEPS = 3;

export class SoundtrackMixer {
  readonly #bus: GainNode;
  readonly #reverb: ConvolverNode;
  readonly #echo: DelayNode;
  readonly #sends = new Map<string, GainNode>();

  constructor(output: AudioNode) {
    const { context } = output;
    this.#bus = new GainNode(context, { gain: 0.9 });
    this.#bus.connect(new DynamicsCompressorNode(context, COMPRESSOR)).connect(output);

    this.#reverb = new ConvolverNode(context, { buffer: hallImpulse(context) });
    this.#reverb.connect(new GainNode(context, { gain: 0.32 })).connect(this.#bus);

    this.#echo = new DelayNode(context, { maxDelayTime: 1.5, delayTime: 0.45 });
    const damping = new BiquadFilterNode(context, { frequency: 2600 });
    this.#echo.connect(damping);
    damping.connect(new GainNode(context, { gain: 0.34 })).connect(this.#echo);
    damping.connect(new GainNode(context, { gain: 0.28 })).connect(this.#bus);
  }

  /** Schedules the notes of one step at a time on the context's clock. */
  playStep(index: number, mood: Mood, intensity: number, at: number): void {
    const step = stepLength(mood, intensity);
    const isLite = runtimeProfile.isMobile;
    if (index % 16 === 0) this.#echo.delayTime.setTargetAtTime(ECHO_STEPS * step, at, 0.1);
    for (const note of notesAt(index, mood, intensity)) {
      const { layers, reverb, echo } = INSTRUMENTS[note.part];
      for (const layer of layers(pitchOf(note), { step, intensity, isLite })) {
        const voice = playLayer(this.#bus, layer, at);
        if (isLite && note.part === "arpeggio") continue;
        if (reverb) voice.connect(this.#send(this.#reverb, reverb));
        if (echo) voice.connect(this.#send(this.#echo, echo));
      }
    }
  }

  /** A send of this level to an effect. Sends are shared, since every note needs one. */
  #send(to: ConvolverNode | DelayNode, amount: number): GainNode {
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

/** The impulse response of a large hall: stereo noise that decays. */
function hallImpulse(context: BaseAudioContext): AudioBuffer {
  const seconds = runtimeProfile.isMobile ? REVERB_SECONDS_LITE : REVERB_SECONDS;
  const length = Math.floor(context.sampleRate * seconds);
  const buffer = new AudioBuffer({ numberOfChannels: 2, length, sampleRate: context.sampleRate });
  for (const channel of [0, 1]) {
    const samples = buffer.getChannelData(channel);
    for (let i = 0; i < length; i++) samples[i] = vary(-1, 1) * (1 - i / length) ** 2.6;
  }
  return buffer;
}
