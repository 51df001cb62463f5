/**
 * The synthesizer behind all sounds. A sound is a list of layers; each layer is an oscillator, a noise loop or a
 * recording with an optional filter and a volume envelope, and disconnects itself when it ends.
 */
import { type NoiseColour, noise, noiseOffset } from "./noise";

/** A frequency in Hz that glides to `to`, or stays at `from` without it. */
export interface Glide {
  from: number;
  to?: number;
}

export type Wave = "sine" | "triangle" | "square" | "sawtooth";

/** One layer of a sound. Times are in seconds, volumes are gains. */
export interface SoundLayer {
  /** An oscillator wave (needs `pitch`), a noise loop, or a recording that plays once. */
  source: Wave | NoiseColour | AudioBuffer;
  pitch?: Glide;
  /** Playback rate of a recording. */
  rate?: number;
  filter?: Glide & { type: BiquadFilterType; q?: number };
  volume: number;
  /** From the start of the sound to the start of this layer. */
  delay?: number;
  /** Fade-in to full volume; none by default. */
  attack?: number;
  /** Time at full volume before the release. */
  hold?: number;
  /** Total length, from the layer's start to silence. */
  duration: number;
  /** How long pitch and filter glide; the whole duration by default. */
  glide?: number;
  /** Gain at the end of the release. A lower value makes the sound fade faster. */
  silence?: number;
  /** -1 is left, 1 is right. */
  pan?: number;
}

const SILENCE = 0.001;
/** Hz. */
const MIN_FREQUENCY = 20;

/** Plays a sound; `at` is a time on the context's clock. */
export function playLayers(output: AudioNode, layers: readonly SoundLayer[], at = output.context.currentTime): void {
  for (const layer of layers) playLayer(output, layer, at);
}

/** Plays one layer and returns its last node, so that callers can connect it to more outputs. */
export function playLayer(output: AudioNode, layer: SoundLayer, at: number): AudioNode {
  const { context } = output;
  const start = at + (layer.delay ?? 0);
  const end = start + layer.duration;
  const glideEnd = start + (layer.glide ?? layer.duration);

  const source = startSource(context, layer, start, glideEnd);
  let last: AudioNode = source;
  const filter = layer.filter && acquireFilter(context, layer.filter, start, glideEnd);
  if (filter) last = last.connect(filter);
  const envelope = new GainNode(context, { gain: 0 });
  scheduleEnvelope(envelope.gain, layer, start, end);
  last = last.connect(envelope);
  if (layer.pan) last = last.connect(new StereoPannerNode(context, { pan: layer.pan }));
  last.connect(output);

  source.stop(end + 0.02);
  // Disconnecting the last node frees the whole chain. Otherwise it keeps being processed until the next garbage
  // collection.
  source.onended = () => {
    last.disconnect();
    if (filter) releaseFilter(filter);
  };
  return last;
}

function startSource(context: BaseAudioContext, layer: SoundLayer, start: number, glideEnd: number) {
  const { source: kind, pitch, rate } = layer;
  if (kind instanceof AudioBuffer) {
    const recording = new AudioBufferSourceNode(context, { buffer: kind, playbackRate: rate });
    recording.start(start);
    return recording;
  }
  if (pitch) {
    const tone = new OscillatorNode(context, { type: kind as Wave });
    glide(tone.frequency, pitch, start, glideEnd);
    tone.start(start);
    return tone;
  }
  const loop = new AudioBufferSourceNode(context, { buffer: noise(context, kind as NoiseColour), loop: true });
  loop.start(start, noiseOffset());
  return loop;
}

/** Filters of ended voices, for reuse: they are by far the most expensive nodes to create. */
const spareFilters = new WeakMap<BaseAudioContext, BiquadFilterNode[]>();

function acquireFilter(
  context: BaseAudioContext,
  { type, q = 0.7, ...cutoff }: NonNullable<SoundLayer["filter"]>,
  start: number,
  glideEnd: number,
): BiquadFilterNode {
  const filter = spareFilters.get(context)?.pop() ?? new BiquadFilterNode(context);
  filter.type = type;
  filter.Q.value = q;
  glide(filter.frequency, cutoff, start, glideEnd);
  return filter;
}

function releaseFilter(filter: BiquadFilterNode): void {
  filter.disconnect();
  filter.frequency.cancelScheduledValues(0);
  const spare = spareFilters.get(filter.context);
  if (spare) spare.push(filter);
  else spareFilters.set(filter.context, [filter]);
}

function glide(param: AudioParam, { from, to = from }: Glide, start: number, end: number): void {
  param.setValueAtTime(Math.max(MIN_FREQUENCY, from), start);
  if (to !== from) param.exponentialRampToValueAtTime(Math.max(MIN_FREQUENCY, to), end);
}

function scheduleEnvelope(gain: AudioParam, layer: SoundLayer, start: number, end: number): void {
  const { volume, attack = 0, hold = 0, silence = SILENCE } = layer;
  if (volume <= silence) return;
  if (attack > 0) {
    gain.setValueAtTime(silence, start);
    gain.linearRampToValueAtTime(volume, start + attack);
  } else {
    gain.setValueAtTime(volume, start);
  }
  if (hold > 0) gain.setValueAtTime(volume, start + attack + hold);
  gain.exponentialRampToValueAtTime(silence, end);
}
