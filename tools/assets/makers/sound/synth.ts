/**
 * A small synthesizer for sound effects: oscillators, noise, filters, resonating bodies and reverb. Each unit keeps its
 * own state and returns one sample per call. Times are in seconds, pitches in Hz. Noise is seeded, so the results are
 * reproducible.
 */
import { seededRandom } from "../../../../app/game/core/values/random.ts";

export const RATE = 44100;
const TURN = 2 * Math.PI;

/** Returns a sound's sample at a time. Called once per sample, in order. */
export type Voice = (time: number) => number;

/** Renders a voice to samples. */
export function render(seconds: number, voice: Voice): Float32Array {
  return Float32Array.from({ length: Math.ceil(seconds * RATE) }, (_, i) => voice(i / RATE));
}

// Envelopes

/** Exponential decay from 1, reaching 0.001 after `seconds`; 0 before the start. */
export function decay(time: number, seconds: number): number {
  return time < 0 ? 0 : Math.exp((-6.9 * time) / seconds);
}

/** Rises to 1 during `attack`, then decays. */
export function envelope(time: number, attack: number, seconds: number): number {
  if (time < 0) return 0;
  return time < attack ? time / attack : decay(time - attack, seconds);
}

/** Moves exponentially from one value to another; after `seconds` it is 95 % there. */
export function glide(time: number, from: number, to: number, seconds: number): number {
  return to + (from - to) * Math.exp((-3 * Math.max(0, time)) / seconds);
}

// Sources

export function noise(seed: number): () => number {
  const next = seededRandom(seed);
  return () => 2 * next() - 1;
}

/** A sine wave; `bend` is added to its phase, in radians. */
export function sine(): (pitch: number, bend?: number) => number {
  let phase = 0;
  return (pitch, bend = 0) => {
    phase += pitch / RATE;
    return Math.sin(TURN * phase + bend);
  };
}

/** A sawtooth wave with reduced aliasing. */
export function saw(): (pitch: number) => number {
  let phase = 0;
  return (pitch) => {
    const step = pitch / RATE;
    phase = (phase + step) % 1;
    let edge = 0;
    if (phase < step) edge = -((phase / step - 1) ** 2);
    else if (phase > 1 - step) edge = ((phase - 1) / step + 1) ** 2;
    return 2 * phase - 1 - edge;
  };
}

// Filters

export interface Bands {
  low: number;
  band: number;
  high: number;
}

/** Splits a signal at a cutoff frequency, which may change over time; `q` is the resonance. */
export function filter(): (input: number, cutoff: number, q?: number) => Bands {
  let a = 0;
  let b = 0;
  const bands: Bands = { low: 0, band: 0, high: 0 };
  return (input, cutoff, q = 0.7) => {
    const g = Math.tan((Math.PI * Math.min(cutoff, 0.45 * RATE)) / RATE);
    const k = 1 / q;
    const band = (g * (input - b) + a) / (1 + g * (g + k));
    const low = b + g * band;
    a = 2 * band - a;
    b = 2 * low - b;
    bands.low = low;
    bands.band = band * k;
    bands.high = input - k * band - low;
    return bands;
  };
}

// Resonating bodies

/** One of the tones of a struck body. */
export type Mode = readonly [pitch: number, volume: number, seconds: number];

/** A body that is struck at time 0. `bend` scales the pitch of all its tones. */
export function struckBody(modes: readonly Mode[]): (time: number, bend?: number) => number {
  const tones = modes.map(([pitch, volume, seconds]) => ({ pitch, volume, seconds, tone: sine() }));
  return (time, bend = 1) => {
    if (time < 0) return 0;
    let sum = 0;
    for (const { pitch, volume, seconds, tone } of tones) sum += volume * decay(time, seconds) * tone(pitch * bend);
    return sum * Math.min(1, time / 0.001);
  };
}

/** Soft clipping at ±1; a higher amount is louder and rougher. */
export function saturate(input: number, amount: number): number {
  return Math.tanh(amount * input) / Math.tanh(amount);
}

// Reverb

const COMBS = [0.0297, 0.0371, 0.0411, 0.0437, 0.0503, 0.0531];
const DIFFUSERS = [0.005, 0.0017, 0.0123];

/** Adds reverb that lasts about `seconds`. `brightness` is the cutoff of its high frequencies in Hz. */
export function addReverb(dry: Float32Array, amount: number, seconds: number, brightness: number): Float32Array {
  const wet = new Float32Array(dry.length);
  const damp = Math.exp((-TURN * brightness) / RATE);
  for (const delay of COMBS) {
    const line = new Float32Array(Math.floor(delay * RATE));
    const feedback = 10 ** ((-3 * delay) / seconds);
    let dull = 0;
    for (let i = 0; i < dry.length; i++) {
      const at = i % line.length;
      const back = line[at] as number;
      dull = back * (1 - damp) + dull * damp;
      line[at] = (dry[i] as number) + feedback * dull;
      wet[i] = (wet[i] as number) + back / COMBS.length;
    }
  }
  for (const delay of DIFFUSERS) {
    const line = new Float32Array(Math.floor(delay * RATE));
    for (let i = 0; i < wet.length; i++) {
      const at = i % line.length;
      const back = line[at] as number;
      const input = (wet[i] as number) + 0.6 * back;
      line[at] = input;
      wet[i] = back - 0.6 * input;
    }
  }
  return dry.map((sample, i) => sample + amount * (wet[i] as number));
}

/** Scales the loudest sample to `peak`, removes rumble and DC offset, and fades out the end. */
export function normalize(sound: Float32Array, peak = 0.85): Float32Array {
  const rumbleFree = filter();
  const clean = sound.map((sample) => rumbleFree(sample, 22).high);
  const loudest = clean.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const tail = 0.03 * RATE;
  return clean.map((sample, i) => (sample * peak * Math.min(1, (sound.length - i) / tail)) / loudest);
}
