/** Stand-ins for all sounds: the game is silent until the audio room is built. */
import { awaited } from "./operations";
import type { EnemyRecord } from "./records";
import type { HeroRow } from "./tables";

// Volume

declare module "./operations" {
  interface Operations {
    /** Builds the buses for music and effects when they are missing. */
    ensureAudioRouting(): void;
    /** Moves the buses to the pilot's levels. */
    applyMasterVolume(): void;
    /** The mute button. */
    toggleMute(): void;
  }
}

awaited("ensureAudioRouting", () => {});
awaited("applyMasterVolume", () => {});
awaited("toggleMute", () => {});

// Making sounds

declare module "./operations" {
  interface Operations {
    /** A plain tone; Hz and seconds. */
    playSound(frequency: number, duration: number, wave?: OscillatorType): void;
    /** A burst of filtered noise. */
    playNoiseBurst(duration: number, volume: number, filterFrequency: number, filterType?: BiquadFilterType): void;
    /** A gliding tone. */
    playPitchDrop(start: number, end: number, duration: number, volume: number, wave?: OscillatorType): void;
    /** Sees to it that the sound files are fetched. */
    scheduleGameAudioAssets(): void;
  }
}

awaited("playSound", () => {});
awaited("playNoiseBurst", () => {});
awaited("playPitchDrop", () => {});
awaited("scheduleGameAudioAssets", () => {});

// The interface and the run

declare module "./operations" {
  interface Operations {
    /** A short interface sound: "click", "select", "open", "close", "module", "error". */
    playUiSound(type?: string): void;
    /** A coin or capsule is taken. */
    playCoinPickup(): void;
    /** A step up: sector, combo, skill. */
    playLevelUpSound(index?: number): void;
    /** A sector is done. */
    playLevelCompleteSound(): void;
    /** The run is lost. */
    playGameOverCrash(): void;
    /** Starts the music. */
    playBackgroundMusic(): void;
    /** Stops the music and the engines. */
    stopBackgroundMusic(): void;
  }
}

awaited("playUiSound", () => {});
awaited("playCoinPickup", () => {});
awaited("playLevelUpSound", () => {});
awaited("playLevelCompleteSound", () => {});
awaited("playGameOverCrash", () => {});
awaited("playBackgroundMusic", () => {});
awaited("stopBackgroundMusic", () => {});

// The fight

declare module "./operations" {
  interface Operations {
    /** A meteor comes down. */
    playObstacleFall(type: string): void;
    /** A meteor is gone. */
    playObstacleImpact(type: string): void;
    /** A meteor strikes. */
    playVirizaCrash(power?: number): void;
    /** A mine goes off. */
    playGroundHazardImpact(type: string, power?: number): void;
    /** One volley of a weapon. */
    playWeaponFireSound(weapon: { id: string }): void;
    /** An enemy fires. */
    playEnemyLaserSound(enemy: EnemyRecord): void;
    /** An enemy breaks apart. */
    playEnemyExplosionSound(isBoss?: boolean): void;
    /** The ship is hit. */
    playArmorHitSound(amount: number): void;
  }
}

awaited("playObstacleFall", () => {});
awaited("playObstacleImpact", () => {});
awaited("playVirizaCrash", () => {});
awaited("playGroundHazardImpact", () => {});
awaited("playWeaponFireSound", () => {});
awaited("playEnemyLaserSound", () => {});
awaited("playEnemyExplosionSound", () => {});
awaited("playArmorHitSound", () => {});

// Engines

declare module "./operations" {
  interface Operations {
    /** The ship dashes. */
    playDashSound(): void;
    /** The engines start. */
    startEngineLoop(): void;
    /** The engines stop. */
    stopEngineLoop(): void;
    /** The engines follow the throttle. */
    updateEngineLoop(hero: HeroRow, desiredSpeed: number): void;
    /** Thrusters and engines for one step; speed in units per step. */
    updateAccelerationAudio(now: number, hero: HeroRow, desiredSpeed: number): void;
  }
}

awaited("playDashSound", () => {});
awaited("startEngineLoop", () => {});
awaited("stopEngineLoop", () => {});
awaited("updateEngineLoop", () => {});
awaited("updateAccelerationAudio", () => {});
