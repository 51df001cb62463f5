/** The one voice that all sounds are made of: a tone or a noise through a filter, that rises, falls and frees itself. */
import { type NoiseColour, noise, noiseOffset } from "./noise";

/** Hertz, or seconds for `over`. Without an end value nothing glides. */
export interface Glide {
  from: number;
  to?: number;
}

/** One layer of a sound. Times are in seconds, volumes are gains. */
export interface Layer {
  source: Exclude<OscillatorType, "custom"> | NoiseColour;
  /** An oscillator's pitch. */
  pitch?: Glide;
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

  const source = layer.pitch ? oscillator(context, layer) : noiseSource(context, layer.source as NoiseColour);
  if (source instanceof OscillatorNode && layer.pitch) glide(source.frequency, layer.pitch, start, glideEnd);
  let last: AudioNode = source;
  const filter = layer.filter && takeFilter(context);
  if (filter && layer.filter) {
    filter.type = layer.filter.type;
    filter.Q.value = layer.filter.q ?? 0.7;
    glide(filter.frequency, layer.filter, start, glideEnd);
    last = last.connect(filter);
  }
  const envelope = new GainNode(context, { gain: 0 });
  shape(envelope.gain, layer, start, end);
  last = last.connect(envelope);
  if (layer.pan) last = last.connect(new StereoPannerNode(context, { pan: layer.pan }));
  last.connect(output);

  if (source instanceof OscillatorNode) source.start(start);
  else source.start(start, noiseOffset());
  source.stop(end + 0.02);
  // Cut off from the output, the whole chain is free; else it would be drawn on until memory is next cleaned.
  source.onended = () => {
    last.disconnect();
    if (filter) leaveFilter(context, filter);
  };
  return last;
}

/** Filters are by far the dearest nodes to make: voices that have ended leave theirs to new ones. */
const spareFilters = new WeakMap<BaseAudioContext, BiquadFilterNode[]>();

function takeFilter(context: BaseAudioContext): BiquadFilterNode {
  return spareFilters.get(context)?.pop() ?? new BiquadFilterNode(context);
}

function leaveFilter(context: BaseAudioContext, filter: BiquadFilterNode): void {
  filter.disconnect();
  filter.frequency.cancelScheduledValues(0);
  const spare = spareFilters.get(context);
  if (spare) spare.push(filter);
  else spareFilters.set(context, [filter]);
}

function oscillator(context: BaseAudioContext, layer: Layer): OscillatorNode {
  return new OscillatorNode(context, { type: layer.source as OscillatorType });
}

function noiseSource(context: BaseAudioContext, colour: NoiseColour): AudioBufferSourceNode {
  return new AudioBufferSourceNode(context, { buffer: noise(context, colour), loop: true });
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
