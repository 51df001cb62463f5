/** The plain sounds that other rooms build their own from: a tone, a falling pitch, a burst of noise. */
import { define } from "../../core/operations";
import { audibleContext } from "./context";
import { playKept } from "./kept-sounds";
import { type Layer, play, type Wave } from "./layers";
import { getAudioOutput } from "./sound-outputs";
import { mayPlay } from "./throttle";

declare module "../../core/operations" {
  interface Operations {
    /** A plain tone; Hz and seconds. */
    playSound(frequency: number, duration: number, wave?: Wave): void;
    /** A burst of noise whose filter falls to a quarter. */
    playNoiseBurst(duration: number, volume: number, filterFrequency: number, filterType?: BiquadFilterType): void;
    /** A gliding tone. */
    playPitchDrop(start: number, end: number, duration: number, volume: number, wave?: Wave): void;
    /** A raider or boss warps in. */
    playEnemyWarpSound(isBoss?: boolean): void;
  }
}

/** Plays a sound among the effects, when anyone can hear it. */
export function playEffect(layers: readonly Layer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (output) play(output, layers);
}

export function noiseBurst(duration: number, volume: number, from: number, type: BiquadFilterType = "lowpass"): Layer {
  return { source: "white", filter: { type, from, to: Math.max(80, from / 4), q: 1 }, volume, duration };
}

export function pitchDrop(
  from: number,
  to: number,
  duration: number,
  volume: number,
  source: Wave = "sawtooth",
): Layer {
  return { source, pitch: { from, to }, volume, duration };
}

export function plainTone(from: number, duration: number, source: Wave = "sine"): Layer {
  return { source, pitch: { from }, volume: 0.18, silence: 0.01, duration };
}

/** Equal sounds closer than this are one; six missiles that burst at once are no louder than one. */
const APART_MS = 40;

/** Plays a sound that a fight repeats. The same name always stands for the same layers. */
function playOften(name: string, sound: () => readonly Layer[]): void {
  if (audibleContext() && mayPlay(name, APART_MS)) playKept(name, sound);
}

define("playSound", (...tone) => playOften(`tone ${tone}`, () => [plainTone(...tone)]));
define("playNoiseBurst", (...burst) => playOften(`noise ${burst}`, () => [noiseBurst(...burst)]));
define("playPitchDrop", (...drop) => playOften(`drop ${drop}`, () => [pitchDrop(...drop)]));

define("playEnemyWarpSound", (isBoss = false) =>
  playOften(`warp ${isBoss}`, () =>
    isBoss
      ? [pitchDrop(620, 110, 0.42, 0.12), noiseBurst(0.34, 0.1, 1200, "bandpass")]
      : [pitchDrop(440, 180, 0.24, 0.06), noiseBurst(0.18, 0.045, 1800, "bandpass")],
  ),
);
