/** Synth recipes for combat: enemy fire, explosions and hull hits. */
import type { SoundLayer, Wave } from "./synth";

type Options = Pick<SoundLayer, "delay" | "attack">;

/** A tone that glides between two pitches through a fixed low-pass filter. Hz, seconds, gain. */
function sweep(
  source: Wave,
  from: number,
  to: number,
  duration: number,
  volume: number,
  cutoff: number,
  options: Options = {},
): SoundLayer {
  const filter = { type: "lowpass", from: cutoff } as const;
  // The options come last, so a caller's attack replaces the default of 0.008.
  return { source, pitch: { from, to }, filter, volume, duration, attack: 0.008, ...options };
}

/**
 * White noise has no pitch, so here the filter's frequency glides instead. The q is taken out of
 * the options because it belongs to the filter; the rest go on the layer itself.
 */
function noise(
  type: BiquadFilterType,
  from: number,
  to: number,
  duration: number,
  volume: number,
  { q = 0.7, ...options }: Options & { q?: number } = {},
): SoundLayer {
  return { source: "white", filter: { type, from, to, q }, volume, duration, attack: 0.006, ...options };
}

/** An explosion: a sharp crack, a rush of air, and a low thump under both. */
export function blast(power = 1, isBoss = false): SoundLayer[] {
  // A power of 0 or NaN counts as 1, and the result stays within 0.45 and 1.35: 0.2 gives 0.45, 3
  // gives 1.35. It scales the air and the thump but not the crack. At power 1.25 a boss's air has
  // volume 0.18 * 1.25 = 0.225.
  const scale = Math.min(1.35, Math.max(0.45, power || 1));
  const crack = { attack: 0.003 };
  const air = { attack: 0.012, delay: 0.012 };
  const body = { delay: 0.01 };
  return isBoss
    ? [
        noise("highpass", 3200, 700, 0.12, 0.12, crack),
        noise("lowpass", 900, 130, 0.78, 0.18 * scale, air),
        sweep("sine", 112, 32, 0.68, 0.16 * scale, 240, body),
      ]
    : [
        noise("highpass", 3200, 700, 0.065, 0.075, crack),
        noise("lowpass", 1250, 130, 0.38, 0.12 * scale, air),
        sweep("sine", 155, 32, 0.33, 0.095 * scale, 240, body),
      ];
}

const FACTION_PITCH: Readonly<Record<string, number>> = { raiders: 1.08, sentinels: 0.82, swarm: 1.2 };

/**
 * The faction shifts only the tone, not the noise: a swarm shot glides from 740 * 1.2 = 888 Hz to
 * 276 Hz. A faction without an entry keeps the pitch factor 1.
 */
export function enemyShot(faction = "", isBoss = false): SoundLayer[] {
  const pitch = FACTION_PITCH[faction] ?? 1;
  return isBoss
    ? [noise("bandpass", 2800, 850, 0.09, 0.075), sweep("sawtooth", 280 * pitch, 74 * pitch, 0.18, 0.09, 950)]
    : [noise("bandpass", 2800, 850, 0.045, 0.038), sweep("square", 740 * pitch, 230 * pitch, 0.075, 0.032, 2600)];
}

/**
 * A heavy hit is louder and its tone starts lower, at 210 Hz instead of 340; both fall to 82 Hz
 * and last equally long.
 */
export function hullHit(isHeavy: boolean): SoundLayer[] {
  return [
    noise("bandpass", 1800, 420, 0.045, isHeavy ? 0.085 : 0.052, { attack: 0.002, q: 1.1 }),
    sweep("triangle", isHeavy ? 210 : 340, 82, 0.1, isHeavy ? 0.075 : 0.048, 620),
  ];
}
