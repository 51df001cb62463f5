/** The plain sounds that other rooms build their own from: a tone, a falling pitch, a burst of noise. */

import { exposeToConsole } from "../../core/console-names";
import { audibleContext } from "./context";
import { playKept } from "./kept-sounds";
import { type Layer, play, type Wave } from "./layers";
import { getAudioOutput } from "./sound-outputs";
import { mayPlay } from "./throttle";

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

/** A plain tone; Hz and seconds. */
export function playSound(...tone: [frequency: number, duration: number, wave?: Wave]): void {
  playOften(`tone ${tone}`, () => [plainTone(...tone)]);
}
/** A burst of noise whose filter falls to a quarter. */
export function playNoiseBurst(...burst: Parameters<typeof noiseBurst>): void {
  playOften(`noise ${burst}`, () => [noiseBurst(...burst)]);
}
/** A gliding tone. */
export function playPitchDrop(...drop: Parameters<typeof pitchDrop>): void {
  playOften(`drop ${drop}`, () => [pitchDrop(...drop)]);
}

/** A raider or boss warps in. */
export function playEnemyWarpSound(isBoss = false): void {
  playOften(`warp ${isBoss}`, () =>
    isBoss
      ? [pitchDrop(620, 110, 0.42, 0.12), noiseBurst(0.34, 0.1, 1200, "bandpass")]
      : [pitchDrop(440, 180, 0.24, 0.06), noiseBurst(0.18, 0.045, 1800, "bandpass")],
  );
}

exposeToConsole({ playSound, playNoiseBurst, playPitchDrop, playEnemyWarpSound });
