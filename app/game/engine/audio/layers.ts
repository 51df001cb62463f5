/** The one voice that all sounds are made of: a tone or a noise through a filter, that rises, falls and frees itself. */
import { type NoiseColour, noise, noiseOffset } from "./noise";

/** Hertz; without an end value nothing glides. */
export interface Glide {
  from: number;
  to?: number;
}

export type Wave = "sine" | "triangle" | "square" | "sawtooth";

/** One layer of a sound. Times are in seconds, volumes are gains. */
export interface Layer {
  /** A tone with a pitch, a noise, or a recording that is played once. */
  source: Wave | NoiseColour | AudioBuffer;
  pitch?: Glide;
  /** Speed of a recording; 1 is as it was recorded. */
  rate?: number;
  filter?: Glide & { type: BiquadFilterType; q?: number };
  volume: number;
  /** From the start of the sound to that of the layer. */
  delay?: number;
  /** Rise to full volume; without one the layer begins there. */
  attack?: number;
  /** At full volume, before it falls. */
  hold?: number;
  /** All of it, from the layer's start to silence. */
  duration: number;
  /** How long pitch and filter glide; all the time unless said. */
  glide?: number;
  /** What counts as silence; a lower one falls faster. */
  silence?: number;
  /** -1 is left, 1 is right. */
  pan?: number;
}

const SILENCE = 0.001;
const LOWEST = 20;

/** Starts a sound at a time of its context's clock. */
export function play(output: AudioNode, layers: readonly Layer[], at = output.context.currentTime): void {
  for (const layer of layers) playLayer(output, layer, at);
}

/** Starts one layer. Its last node is returned for those who want to send it elsewhere, too. */
export function playLayer(output: AudioNode, layer: Layer, at: number): AudioNode {
  const { context } = output;
  const start = at + (layer.delay ?? 0);
  const end = start + layer.duration;
  const glideEnd = start + (layer.glide ?? layer.duration);

  const source = startSource(context, layer, start, glideEnd);
  let last: AudioNode = source;
  const filter = layer.filter && takeFilter(context, layer.filter, start, glideEnd);
  if (filter) last = last.connect(filter);
  const envelope = new GainNode(context, { gain: 0 });
  shape(envelope.gain, layer, start, end);
  last = last.connect(envelope);
  if (layer.pan) last = last.connect(new StereoPannerNode(context, { pan: layer.pan }));
  last.connect(output);

  source.stop(end + 0.02);
  // Cut off from the output, the whole chain is free; else it would be drawn on until memory is next cleaned.
  source.onended = () => {
    last.disconnect();
    if (filter) leaveFilter(filter);
  };
  return last;
}

function startSource(context: BaseAudioContext, layer: Layer, start: number, glideEnd: number) {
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

/** Filters are by far the dearest nodes to make: voices that have ended leave theirs to new ones. */
const spareFilters = new WeakMap<BaseAudioContext, BiquadFilterNode[]>();

function takeFilter(
  context: BaseAudioContext,
  { type, q = 0.7, ...cutoff }: NonNullable<Layer["filter"]>,
  start: number,
  glideEnd: number,
): BiquadFilterNode {
  const filter = spareFilters.get(context)?.pop() ?? new BiquadFilterNode(context);
  filter.type = type;
  filter.Q.value = q;
  glide(filter.frequency, cutoff, start, glideEnd);
  return filter;
}

function leaveFilter(filter: BiquadFilterNode): void {
  filter.disconnect();
  filter.frequency.cancelScheduledValues(0);
  const spare = spareFilters.get(filter.context);
  if (spare) spare.push(filter);
  else spareFilters.set(filter.context, [filter]);
}

function glide(param: AudioParam, { from, to = from }: Glide, start: number, end: number): void {
  param.setValueAtTime(Math.max(LOWEST, from), start);
  if (to !== from) param.exponentialRampToValueAtTime(Math.max(LOWEST, to), end);
}

function shape(gain: AudioParam, layer: Layer, start: number, end: number): void {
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
