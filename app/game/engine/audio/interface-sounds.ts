/** The sounds of the menus and of what happens in a run, short and quiet. */
import { define } from "../../core/operations";
import { COIN, INTERFACE_SOUNDS, levelUp, METEOR_FALL, RUN_LOST, SECTOR_DONE } from "./interface-sounds.data";
import { playKept } from "./kept-sounds";
import { playEffect } from "./plain-sounds";

declare module "../../core/operations" {
  interface Operations {
    /** A short sound of the interface; "module" is for what the ship gains. */
    playUiSound(type?: keyof typeof INTERFACE_SOUNDS): void;
    /** A coin or capsule is taken. */
    playCoinPickup(): void;
    /** A step up: sector, combo, skill. */
    playLevelUpSound(index?: number): void;
    /** A sector is done. */
    playLevelCompleteSound(): void;
    /** The run is lost. */
    playGameOverCrash(): void;
    /** A meteor comes down. */
    playObstacleFall(type: string): void;
  }
}

define("playUiSound", (type = "click") => playEffect(INTERFACE_SOUNDS[type] ?? INTERFACE_SOUNDS.click));
define("playCoinPickup", () => playKept("coin", () => COIN));
define("playLevelUpSound", (index = 0) => playKept(`level-up ${index}`, () => levelUp(index)));
define("playLevelCompleteSound", () => playEffect(SECTOR_DONE));
define("playGameOverCrash", () => playEffect(RUN_LOST));
define("playObstacleFall", () => playKept("meteor-fall", () => METEOR_FALL));
