/** The player's music and effects volume and the mute switch, as stored in the pilot's record. */
import { progress } from "../../core/state/progress";
import { clampVolume } from "./sound-outputs";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Volume of music and effects, 0 to 1. Older records have only `volume`, which then counts for both. */
    musicVolume?: number;
    sfxVolume?: number;
  }
}

export const musicLevel = () => clampVolume(progress.musicVolume ?? progress.volume);
export const sfxLevel = () => clampVolume(progress.sfxVolume ?? progress.volume);

export function setMusicLevel(level: number): void {
  progress.musicVolume = progress.volume = clampVolume(level);
  updateMute();
}

export function setSfxLevel(level: number): void {
  progress.sfxVolume = clampVolume(level);
  updateMute();
}

/** Moving either slider unmutes, unless both are at 0. */
function updateMute(): void {
  progress.muted = musicLevel() === 0 && sfxLevel() === 0;
}

/** Muting keeps both volumes. Unmuting raises a volume of 0, so that something is always audible. */
export function flipMute(): void {
  progress.muted = !progress.muted;
  if (progress.muted) return;
  if (musicLevel() === 0) progress.musicVolume = progress.volume = 0.75;
  if (sfxLevel() === 0) progress.sfxVolume = 0.85;
}
