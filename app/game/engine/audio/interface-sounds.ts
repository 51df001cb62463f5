/** The sounds of the menus and of what happens in a run, short and quiet. */

import { exposeToConsole } from "../../core/console-names";
import { define } from "../../core/operations";
import { COIN, INTERFACE_SOUNDS, levelUp, METEOR_FALL, RUN_LOST, SECTOR_DONE } from "./interface-sounds.data";
import { playKept } from "./kept-sounds";
import { playEffect } from "./plain-sounds";

declare module "../../core/operations" {
  interface Operations {
    /** The run is lost. */
    playGameOverCrash(): void;
  }
}

/** A short sound of the interface; "module" is for what the ship gains. */
export function playUiSound(type: keyof typeof INTERFACE_SOUNDS = "click"): void {
  playEffect(INTERFACE_SOUNDS[type] ?? INTERFACE_SOUNDS.click);
}
/** A coin or capsule is taken. */
export function playCoinPickup(): void {
  playKept("coin", () => COIN);
}
/** A step up: sector, combo, skill. */
export function playLevelUpSound(index = 0): void {
  playKept(`level-up ${index}`, () => levelUp(index));
}
/** A sector is done. */
export function playLevelCompleteSound(): void {
  playEffect(SECTOR_DONE);
}
define("playGameOverCrash", () => playEffect(RUN_LOST));
/** A meteor comes down. */
export function playObstacleFall(): void {
  playKept("meteor-fall", () => METEOR_FALL);
}

exposeToConsole({ playUiSound, playCoinPickup, playLevelUpSound, playLevelCompleteSound, playObstacleFall });
