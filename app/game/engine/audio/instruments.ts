/** Synth recipes for the soundtrack's instruments. */

import type { Note, Part } from "./soundtrack-score";
import type { SoundLayer, Wave } from "./synth";

/** What a note's sound depends on. */
interface Setting {
  /** Seconds from one step to the next. */
  step: number;
  intensity: number;
  /** On phones: fewer voices and less reverb. */
  isLite: boolean;
}

interface Instrument {
  layers(pitch: number, setting: Setting): SoundLayer[];
  /** Send levels to the reverb and the echo. */
  reverb?: number;
  echo?: number;
}

/** Gain at which a note counts as silent. */
const SILENCE = 0.0001;
/** Frequency ratio of 8 cents. Two slightly detuned voices sound wider. */
const DETUNE = 2 ** (8 / 1200);

/** A sustained note with an attack, hold and release in seconds; the cutoff in Hz. */
function played(
  source: Wave,
  pitch: number,
  volume: number,
  [attack, hold, release]: readonly [number, number, number],
  cutoff: number,
  q = 0.7,
): SoundLayer {
  return {
    source,
    pitch: { from: pitch },
    filter: { type: "lowpass", from: cutoff, q },
    volume,
    attack,
    hold,
    duration: attack + hold + release,
    silence: SILENCE,
  };
}

/** A drum hit: a short burst of filtered noise. */
function struck(type: BiquadFilterType, from: number, q: number, volume: number, duration: number): SoundLayer {
  return { source: "white", filter: { type, from, q }, volume, duration, silence: SILENCE };
}

const hat = (duration: number): Instrument => ({
  layers: (_, { intensity }) => [struck("highpass", 7600, 0.6, 0.025 + 0.02 * intensity, duration)],
});

export const INSTRUMENTS: Readonly<Record<Part, Instrument>> = {
  pad: {
    layers: (pitch, { step, intensity, isLite }) => {
      const bar = 16 * step;
      const envelope = [0.25 * bar, 0.6 * bar, 0.7 * bar] as const;
      const pitches = isLite ? [pitch] : [pitch / DETUNE, pitch * DETUNE];
      return pitches.map((each) => played("sawtooth", each, 0.012, envelope, 900 + 700 * intensity));
    },
    reverb: 0.6,
  },
  subPad: {
    layers: (pitch, { step }) => [played("sine", pitch, 0.02, [0.4, 8 * step, 8 * step], 400)],
  },
  bass: {
    layers: (pitch, { step, intensity }) => {
      const volume = 0.05 * Math.min(1, intensity + 0.2);
      return [played("sawtooth", pitch, volume, [0.005, 1.2 * step, 0.12], 380 + 260 * intensity, 1.2)];
    },
  },
  bassSub: {
    layers: (pitch, { step }) => [played("sine", pitch, 0.07, [0.005, 1.4 * step, 0.1], 2000)],
  },
  hat: hat(0.035),
  openHat: hat(0.09),
  arpeggio: {
    layers: (pitch, { intensity }) => [played("square", pitch, 0.016, [0.004, 0.03, 0.16], 2200 + 1600 * intensity, 2)],
    reverb: 0.2,
    echo: 0.7,
  },
  kick: {
    layers: (_, { intensity }) => [
      {
        source: "sine",
        pitch: { from: 140, to: 42 },
        glide: 0.16,
        volume: 0.13 * Math.min(1, intensity + 0.1),
        duration: 0.34,
        silence: SILENCE,
      },
    ],
  },
  snare: { layers: () => [struck("bandpass", 1900, 0.9, 0.07, 0.18)] },
  snareBody: { layers: () => [played("triangle", 190, 0.03, [0.002, 0.02, 0.1], 1200)] },
  stab: {
    layers: (pitch, { step }) => [played("sawtooth", pitch, 0.03, [0.02, 6 * step, 0.5], 700)],
    reverb: 0.4,
  },
};

/** The frequency of a MIDI note in Hz. */
export function pitchOf({ note }: Note): number {
  return 440 * 2 ** ((note - 69) / 12);
}
