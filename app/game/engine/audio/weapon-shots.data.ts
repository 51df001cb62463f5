/** Synth recipes for weapon shots, used until a weapon's recording has loaded. */
import { toWeaponId, type WeaponId } from "../../core/tables";
import type { Glide, SoundLayer, Wave } from "./synth";

/** What varies from shot to shot. */
interface ShotVariation {
  /**
   * Recipes don't read this. `shotLayers` multiplies it into the volume of each layer afterwards.
   */
  level: number;
  /** Pitch multiplier. */
  pitch: number;
  /** Number of this weapon's shots so far, including this one. */
  count: number;
}

type Recipe = (shot: ShotVariation) => SoundLayer[];
/**
 * `q` goes into the filter and `rise` becomes the attack. The other options are copied onto the
 * layer last, so they override what the helpers set.
 */
type Options = Pick<SoundLayer, "delay" | "pan" | "glide"> & { q?: number; rise?: number };

/**
 * A tenth of the synthesizer's default. The release falls exponentially to this gain, so a lower
 * value makes a layer drop faster within the same duration. A layer whose volume isn't above it
 * makes no sound.
 */
const SILENCE = 0.0001;

/** Filtered noise: cutoff in Hz, gain, and decay in seconds. */
function burst(
  source: "white" | "brown",
  type: BiquadFilterType,
  range: number | readonly [number, number],
  volume: number,
  decay: number,
  { q = 0.8, rise = 0.001, ...options }: Options = {},
): SoundLayer {
  const filter = { type, q, ...glideOf(range) };
  // The decay starts after the fade-in, so the duration is the sum of both. The glide counts from
  // the layer's start and lasts only as long as the decay, so the cutoff arrives slightly before
  // the end. Frost passes its own glide of 0.12 s, which replaces its decay of 0.13 s here.
  return { source, filter, volume, attack: rise, duration: rise + decay, glide: decay, silence: SILENCE, ...options };
}

function tone(
  source: Wave,
  range: readonly [number, number],
  volume: number,
  decay: number,
  { rise = 0.002, cutoff, ...options }: Options & { cutoff?: number } = {},
): SoundLayer {
  // Without a cutoff the layer has no filter, which also saves creating or reusing a filter node.
  const filter = cutoff ? { type: "lowpass" as const, from: cutoff } : undefined;
  const pitch = glideOf(range);
  return {
    source,
    pitch,
    filter,
    volume,
    attack: rise,
    duration: rise + decay,
    glide: decay,
    silence: SILENCE,
    ...options,
  };
}

function glideOf(range: number | readonly [number, number]): Glide {
  // A single number leaves out `to`, and the synthesizer then holds the frequency.
  return typeof range === "number" ? { from: range } : { from: range[0], to: range[1] };
}

/** Ringing metal at several pitches; higher ones fade sooner. */
function ring(pitches: readonly number[], volume: number, decay: number, delay: number): SoundLayer[] {
  // The high `q` narrows the noise to a band that is heard as a pitch. For the rail gun, the three
  // volumes are 0.09, 0.045 and 0.03, and the decays 0.42, 0.3 and about 0.23 s. Pitches must be
  // listed from low to high for the higher ones to fade sooner.
  return pitches.map((pitch, i) =>
    burst("white", "bandpass", pitch, volume / (i + 1), decay / (1 + 0.4 * i), { q: 28, delay }),
  );
}

/**
 * Small detunings that rapid fire cycles through. The remainder in the spark recipe must match the
 * length of this list.
 */
const SPARK_PITCHES = [1, 0.96, 1.03, 0.98, 1.05, 0.95];

const RECIPES: Readonly<Record<WeaponId, Recipe>> = {
  pulse: ({ pitch: p, count }) => {
    // Shots alternate between the sides: the first comes from the right, the second from the left.
    const pan = count % 2 === 1 ? 0.18 : -0.18;
    return [
      burst("white", "highpass", 3800, 0.16, 0.03, { pan }),
      burst("white", "bandpass", [1500 * p, 520], 0.2, 0.09, { pan, q: 1.1 }),
      tone("sine", [150 * p, 52], 0.24, 0.1, { pan }),
      tone("sawtooth", [1150 * p, 380], 0.035, 0.06, { pan, cutoff: 2600 }),
    ];
  },
  spark: ({ pitch, count }) => {
    // The count starts at 1, so the first shot uses 0.96 and the sixth wraps round to 1.
    const q = pitch * (SPARK_PITCHES[count % 6] as number);
    return [
      burst("white", "highpass", 5200, 0.07, 0.018),
      burst("white", "bandpass", [2100 * q, 900], 0.2, 0.045, { q: 0.9 }),
      tone("sine", [210 * q, 90], 0.15, 0.045),
      burst("white", "bandpass", 6400 * q, 0.05, 0.012, { q: 9, delay: 0.022 }),
    ];
  },
  rail: ({ pitch: p }) => {
    // The rising whine starts at once and reaches its top pitch after 0.035 s, just as the blast
    // and the ringing begin. Changing this delay alone would pull them apart.
    const delay = 0.035;
    return [
      tone("sawtooth", [1800 * p, 5200 * p], 0.025, 0.035, { rise: 0.03, cutoff: 7000 }),
      burst("white", "highpass", 2600, 0.32, 0.06, { delay }),
      burst("brown", "lowpass", [2400, 300], 0.26, 0.22, { delay }),
      tone("sine", [95 * p, 32], 0.4, 0.28, { delay }),
      ...ring([2900 * p, 4420 * p, 6150 * p], 0.09, 0.42, delay),
    ];
  },
  tri: ({ pitch }) => [
    ...[0, 1, 2].flatMap((report) => {
      // Three reports at 0, 38 and 76 ms, each a little lower than the one before: the pitch
      // factors are 1, 0.975 and 0.95.
      const delay = 0.038 * report;
      const q = pitch * (1 - 0.025 * report);
      return [
        burst("white", "highpass", 3600, 0.13, 0.022, { delay }),
        burst("white", "bandpass", [1250 * q, 480], 0.22, 0.07, { q: 0.9, delay }),
        tone("sine", [128 * q, 58], 0.22, 0.08, { delay }),
      ];
    }),
    burst("brown", "lowpass", [900, 200], 0.06, 0.18, { delay: 0.13 }),
  ],
  plasma: ({ pitch: p }) => [
    burst("white", "highpass", 2400, 0.1, 0.025),
    burst("white", "bandpass", [620 * p, 210], 0.26, 0.14, { q: 0.9 }),
    tone("sine", [105 * p, 42], 0.32, 0.16),
    burst("white", "bandpass", [3200, 1800], 0.05, 0.12, { q: 0.6, rise: 0.012, delay: 0.025 }),
  ],
  laser: ({ pitch: p }) => [
    burst("white", "highpass", 4500, 0.1, 0.016),
    burst("white", "bandpass", [2700 * p, 1500], 0.18, 0.035, { q: 1.6 }),
    tone("sine", [170 * p, 85], 0.12, 0.035),
  ],
  frost: ({ pitch: p }) => [
    burst("white", "bandpass", 420 * p, 0.18, 0.03, { q: 1.6 }),
    tone("sine", [140 * p, 70], 0.14, 0.05),
    burst("white", "bandpass", [5200 * p, 1600], 0.17, 0.13, { q: 0.7, rise: 0.004, glide: 0.12, delay: 0.005 }),
  ],
  solar: ({ pitch }) => [
    ...[0, 1].flatMap((report) => {
      // The left report comes first; the right one follows 14 ms later and 3% lower, so the two
      // are heard as a pair.
      const placement = { delay: 0.014 * report, pan: report ? 0.3 : -0.3 };
      const q = pitch * (report ? 0.97 : 1);
      return [
        burst("white", "highpass", 3200, 0.12, 0.028, placement),
        burst("white", "bandpass", [760 * q, 260], 0.2, 0.1, { q: 0.9, ...placement }),
        tone("sine", [96 * q, 40], 0.22, 0.12, placement),
      ];
    }),
    burst("white", "bandpass", 2300 * pitch, 0.05, 0.03, { q: 6, delay: 0.06 }),
  ],
  void: ({ pitch: p }) => [
    burst("white", "highpass", 1800, 0.14, 0.035),
    burst("white", "bandpass", [380 * p, 120], 0.26, 0.2),
    tone("sine", [70 * p, 28], 0.4, 0.28),
    burst("brown", "lowpass", [700, 120], 0.12, 0.35, { delay: 0.02 }),
  ],
  nova: ({ pitch: p }) => [
    ...[-0.28, 0.28, 0].flatMap((pan, report) => {
      // Left, right and centre at 0, 20 and 40 ms. The deep tone below isn't delayed, so it starts
      // with the first of them. It ends at 24 Hz, close to the 20 Hz below which the synthesizer
      // clamps frequencies.
      const placement = { delay: 0.02 * report, pan };
      return [
        burst("white", "highpass", 2600, 0.14, 0.04, placement),
        burst("white", "bandpass", [560 * p, 160], 0.18, 0.16, placement),
      ];
    }),
    tone("sine", [62 * p, 24], 0.42, 0.4),
    burst("brown", "lowpass", [900, 90], 0.2, 0.55, { delay: 0.03 }),
    burst("white", "bandpass", [420, 160], 0.05, 0.3, { q: 0.7, delay: 0.24 }),
  ],
};

/** The layers of one shot. An unknown weapon sounds like the pulse cannon. */
export function shotLayers(id: string, shot: ShotVariation): SoundLayer[] {
  // Layers are copied with their scaled volume: at level 0.5, a layer of 0.24 plays at 0.12.
  return RECIPES[toWeaponId(id)](shot).map((layer) => ({ ...layer, volume: shot.level * layer.volume }));
}

interface WeaponSound {
  /** Minimum time between two audible shots. */
  gapMs: number;
  /** Gain of the synthesized shot and of the recording. */
  synthesized: number;
  recorded: number;
}

const sound = (gapMs: number, synthesized: number, recorded: number): WeaponSound => ({
  gapMs,
  synthesized,
  recorded,
});

/** `other` is for unknown ids, which the console may pass. */
const SOUNDS: Readonly<Record<WeaponId | "other", WeaponSound>> = {
  pulse: sound(70, 0.8, 0.5),
  spark: sound(60, 0.5, 0.42),
  rail: sound(120, 0.9, 0.7),
  tri: sound(160, 0.8, 0.62),
  plasma: sound(90, 0.85, 0.6),
  laser: sound(75, 0.95, 0.42),
  frost: sound(95, 0.8, 0.48),
  solar: sound(85, 0.85, 0.6),
  void: sound(130, 0.9, 0.72),
  nova: sound(150, 0.95, 0.8),
  other: sound(80, 0.8, 0.55),
};

export function weaponSound(id: string): WeaponSound {
  // Checks own keys only, so that an id such as "constructor" gets `other` and not an inherited
  // property. An unknown id thus has the layers of the pulse cannon, but the 80 ms gap and gains
  // of `other`.
  return Object.hasOwn(SOUNDS, id) ? SOUNDS[id as WeaponId] : SOUNDS.other;
}
