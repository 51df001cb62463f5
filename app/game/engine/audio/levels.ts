/** The pilot's two volumes and the mute, kept with the record, and what each control makes of them. */
import { progress } from "../../core/state/progress";
import { clampVolume } from "./sound-outputs";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Levels of music and effects, 0 to 1; `volume` stands in for a missing one. */
    musicVolume?: number;
    sfxVolume?: number;
  }
}

export const musicLevel = () => clampVolume(progress.musicVolume ?? progress.volume);
export const sfxLevel = () => clampVolume(progress.sfxVolume ?? progress.volume);

export function moveMusicLevel(level: number): void {
  progress.musicVolume = progress.volume = clampVolume(level);
  muteWhenSilent();
}

export function moveSfxLevel(level: number): void {
  progress.sfxVolume = clampVolume(level);
  muteWhenSilent();
}

/** Either slider decides on mute anew. */
function muteWhenSilent(): void {
  progress.muted = musicLevel() === 0 && sfxLevel() === 0;
}

/** Muting keeps both levels; unmuting always brings something to be heard. */
export function flipMute(): void {
  progress.muted = !progress.muted;
  if (progress.muted) return;
  if (musicLevel() === 0) progress.musicVolume = progress.volume = 0.75;
  if (sfxLevel() === 0) progress.sfxVolume = 0.85;
}
