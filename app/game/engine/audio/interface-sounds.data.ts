/** Synth recipes for the interface and for run events. */
import type { SoundLayer, Wave } from "./synth";

/** A soft tone that glides between two pitches while its filter closes. Hz, seconds, gain. */
function tone(
  from: number,
  to: number,
  duration: number,
  volume: number,
  source: Wave = "sine",
  delay = 0,
): SoundLayer {
  const top = Math.max(from, to);
  return {
    source,
    pitch: { from, to },
    filter: { type: "lowpass", from: Math.max(220, 2.6 * top), to: Math.max(180, Math.min(6800, 1.15 * top)), q: 1 },
    volume,
    attack: Math.min(0.012, 0.18 * duration),
    duration,
    delay,
  };
}

function noise(duration: number, volume: number, type: BiquadFilterType, from: number, delay = 0): SoundLayer {
  return { source: "white", filter: { type, from, to: Math.max(80, 0.32 * from), q: 1 }, volume, duration, delay };
}

const tick = (pitch: number) => tone(pitch, 1.22 * pitch, 0.075, 0.045, "triangle");
const doubleTick = (pitch: number) => [tick(pitch), tone(1.5 * pitch, 1.9 * pitch, 0.09, 0.035, "sine", 0.045)];

/** Half of the radio's double beep. */
const blip = (pitch: number, delay: number): SoundLayer => ({
  source: "square",
  pitch: { from: pitch },
  volume: 0.035,
  attack: 0.008,
  duration: 0.06,
  silence: 0.0001,
  delay,
});

export const INTERFACE_SOUNDS = {
  click: [tick(680)],
  select: doubleTick(920),
  open: [tick(460)],
  close: [tick(300)],
  module: doubleTick(1240),
  radio: [blip(1320, 0.01), blip(990, 0.08)],
  error: [tone(150, 93, 0.14, 0.06, "sawtooth")],
} as const satisfies Record<string, readonly SoundLayer[]>;

export const COIN: readonly SoundLayer[] = [tone(740, 1120, 0.08, 0.04), tone(1120, 1680, 0.1, 0.035, "sine", 0.06)];

export const METEOR_FALL: readonly SoundLayer[] = [
  tone(440, 70, 0.35, 0.055, "sawtooth"),
  noise(0.18, 0.035, "bandpass", 1500),
];

/** Each higher level starts at a higher pitch. */
export function levelUp(index: number): SoundLayer[] {
  const low = 420 + 50 * index;
  const middle = 720 + 70 * index;
  return [tone(low, middle, 0.16, 0.06, "triangle"), tone(middle, 1080 + 80 * index, 0.18, 0.05, "sine", 0.1)];
}

export const SECTOR_DONE: readonly SoundLayer[] = [523, 659, 784, 1046].map((pitch, index) =>
  tone(pitch, 1.02 * pitch, 0.2, 0.055, "sine", 0.12 * index),
);

/** The ship breaks up: the loudest explosion in the game, with a groan under it. */
export const RUN_LOST: readonly SoundLayer[] = [
  tone(82, 28, 0.82, 0.246),
  tone(210, 46, 0.48, 0.097, "triangle", 0.018),
  noise(0.72, 0.21, "lowpass", 520, 0.01),
  noise(0.16, 0.105, "bandpass", 2600, 0.035),
  tone(110, 28, 0.8, 0.075, "triangle", 0.08),
];
