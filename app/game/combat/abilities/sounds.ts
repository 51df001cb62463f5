/** Building blocks for the sounds of abilities. Durations are in seconds, pitches and cutoffs in Hz. */
import { playCached } from "../../engine/audio/sound-cache";
import type { SoundLayer, Wave } from "../../engine/audio/synth";

type Rest = Partial<Pick<SoundLayer, "delay" | "attack">>;

const SILENCE = 0.0001;

export function tone(
  source: Wave,
  [from, to]: readonly [from: number, to?: number],
  duration: number,
  volume: number,
  { cutoff = 6000, attack = 0.01, ...rest }: Rest & { cutoff?: number } = {},
): SoundLayer {
  const filter = { type: "lowpass", from: cutoff } as const;
  return { source, pitch: { from, to }, filter, duration, volume, attack, silence: SILENCE, ...rest };
}

export function hiss(
  [from, to]: readonly [from: number, to: number],
  duration: number,
  volume: number,
  { type = "bandpass", attack = 0.01, ...rest }: Rest & { type?: BiquadFilterType } = {},
): SoundLayer {
  return { source: "white", filter: { type, from, to, q: 1 }, duration, volume, attack, silence: SILENCE, ...rest };
}

export function boom(volume: number): SoundLayer[] {
  return [tone("sine", [120, 32], 0.7, volume), hiss([1400, 120], 0.6, 0.7 * volume, { type: "lowpass" })];
}

/** Plays a sound. It is cached by its name, so a name must always come with the same layers. */
export function sound(name: string, ...layers: SoundLayer[]): void {
  playCached(`ability ${name}`, () => layers);
}
