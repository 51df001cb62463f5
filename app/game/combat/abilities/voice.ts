/** What the sounds of abilities are made of. Seconds, Hz and gains. */
import { playKept } from "../../engine/audio/kept-sounds";
import type { Layer, Wave } from "../../engine/audio/layers";

/**
 * tone(), hiss() and boom() only build layer objects, and nothing is played until sound() hands
 * them on. tone() and hiss() fill in the options that a caller leaves out, and boom() combines one
 * layer of each.
 */
type Rest = Partial<Pick<Layer, "delay" | "attack">>;

const SILENCE = 0.0001;

export function tone(
  source: Wave,
  [from, to]: readonly [from: number, to?: number],
  duration: number,
  volume: number,
  { cutoff = 6000, attack = 0.01, ...rest }: Rest & { cutoff?: number } = {},
): Layer {
  const filter = { type: "lowpass", from: cutoff } as const;
  return { source, pitch: { from, to }, filter, duration, volume, attack, silence: SILENCE, ...rest };
}

export function hiss(
  [from, to]: readonly [from: number, to: number],
  duration: number,
  volume: number,
  { type = "bandpass", attack = 0.01, ...rest }: Rest & { type?: BiquadFilterType } = {},
): Layer {
  // White noise has no pitch to slide, so the sweep from `from` to `to` is in the filter.
  return { source: "white", filter: { type, from, to, q: 1 }, duration, volume, attack, silence: SILENCE, ...rest };
}

export function boom(volume: number): Layer[] {
  // The noise is quieter than the tone: boom(0.2) gives them 0.14 and 0.2.
  return [tone("sine", [120, 32], 0.7, volume), hiss([1400, 120], 0.6, 0.7 * volume, { type: "lowpass" })];
}

/** Plays a sound; one name always stands for the same layers. */
export function sound(name: string, ...layers: Layer[]): void {
  playKept(`ability ${name}`, () => layers);
}
