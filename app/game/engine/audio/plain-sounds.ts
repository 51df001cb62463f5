/** Simple building blocks for sound effects: a tone, a pitch drop and a noise burst. */

import { exposeToConsole } from "../../core/console-names";
import { audibleContext } from "./context";
import { playCached } from "./sound-cache";
import { getAudioOutput } from "./sound-outputs";
import { playLayers, type SoundLayer, type Wave } from "./synth";
import { claimSound } from "./throttle";

/** Plays layers on the effects bus, if sound is on. */
export function playSfx(layers: readonly SoundLayer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (output) playLayers(output, layers);
}

export function noiseBurst(
  duration: number,
  volume: number,
  from: number,
  type: BiquadFilterType = "lowpass",
): SoundLayer {
  return { source: "white", filter: { type, from, to: Math.max(80, from / 4), q: 1 }, volume, duration };
}

export function pitchDrop(
  from: number,
  to: number,
  duration: number,
  volume: number,
  source: Wave = "sawtooth",
): SoundLayer {
  return { source, pitch: { from, to }, volume, duration };
}

export function plainTone(from: number, duration: number, source: Wave = "sine"): SoundLayer {
  return { source, pitch: { from }, volume: 0.18, silence: 0.01, duration };
}

/** Equal sounds within this time play once, so six missiles that explode together are no louder than one. */
const GAP_MS = 40;

/** Plays a cached sound unless the same one has just started. The same name must always stand for the same layers. */
function playThrottled(name: string, sound: () => readonly SoundLayer[]): void {
  if (audibleContext() && claimSound(name, GAP_MS)) playCached(name, sound);
}

/** Plays a plain tone; Hz and seconds. */
export function playSound(...tone: [frequency: number, duration: number, wave?: Wave]): void {
  playThrottled(`tone ${tone}`, () => [plainTone(...tone)]);
}
/** Plays a noise burst whose filter closes to a quarter of its cutoff. */
export function playNoiseBurst(...burst: Parameters<typeof noiseBurst>): void {
  playThrottled(`noise ${burst}`, () => [noiseBurst(...burst)]);
}
/** Plays a tone that glides from one pitch to another. */
export function playPitchDrop(...drop: Parameters<typeof pitchDrop>): void {
  playThrottled(`drop ${drop}`, () => [pitchDrop(...drop)]);
}

/** A raider or boss warps in. */
export function playEnemyWarpSound(isBoss = false): void {
  playThrottled(`warp ${isBoss}`, () =>
    isBoss
      ? [pitchDrop(620, 110, 0.42, 0.12), noiseBurst(0.34, 0.1, 1200, "bandpass")]
      : [pitchDrop(440, 180, 0.24, 0.06), noiseBurst(0.18, 0.045, 1800, "bandpass")],
  );
}

exposeToConsole({ playSound, playNoiseBurst, playPitchDrop, playEnemyWarpSound });
