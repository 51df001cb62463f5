/** Short, quiet sounds for the menus and for run events. */

import { exposeToConsole } from "../../core/console-names";
import { define } from "../../core/operations";
import { COIN, INTERFACE_SOUNDS, levelUp, METEOR_FALL, RUN_LOST, SECTOR_DONE } from "./interface-sounds.data";
import { playSfx } from "./plain-sounds";
import { playCached } from "./sound-cache";

declare module "../../core/operations" {
  interface Operations {
    /** Plays the sound of a lost run. */
    playGameOverCrash(): void;
  }
}

/** Plays an interface sound; "module" is for ship upgrades. */
export function playUiSound(type: keyof typeof INTERFACE_SOUNDS = "click"): void {
  playSfx(INTERFACE_SOUNDS[type] ?? INTERFACE_SOUNDS.click);
}
/** A coin or power-up capsule is collected. */
export function playCoinPickup(): void {
  playCached("coin", () => COIN);
}
/** A new sector, combo level or skill. */
export function playLevelUpSound(index = 0): void {
  playCached(`level-up ${index}`, () => levelUp(index));
}
/** A sector is cleared. */
export function playLevelCompleteSound(): void {
  playSfx(SECTOR_DONE);
}
define("playGameOverCrash", () => playSfx(RUN_LOST));
/** A meteor starts to fall. */
export function playObstacleFall(): void {
  playCached("meteor-fall", () => METEOR_FALL);
}

exposeToConsole({ playUiSound, playCoinPickup, playLevelUpSound, playLevelCompleteSound, playObstacleFall });
