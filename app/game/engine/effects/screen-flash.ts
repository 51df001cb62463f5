/**
 * Full-screen flashes. They all go through here, so that the comfort setting softens every one of them. Its default
 * follows the system's setting for reduced motion.
 */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { flashScale } from "../../core/state/settings";

/** The comfort setting doesn't soften this flash, because it is only a faint glow at the screen's edge. */
const ALWAYS_FULL = "dvDodgeFlash";

interface Flash {
  element: HTMLElement;
  /** Remembered, so that the frequent flashes of a fight set the style only when it changes. */
  background: string;
  animation?: Animation;
}

/** Returns the keyframes of a flash. `isLit` says that the last flash with this id is still running. */
type Keyframes = (opacity: number, isLit: boolean) => Keyframe[];

/** By element id. */
const flashes = new Map<string, Flash>();

/** Lights up the whole screen at once, then fades out over `ms`. A new flash replaces the last one with the same id. */
export function flashScreen(id: string, background: string, strength: number, ms: number): void {
  playFlash(id, background, strength, ms, ms, (opacity) => [{ opacity, easing: "ease-out" }, { opacity: 0 }]);
}

/** Fades a screen flash in over `fadeMs`, holds it until `ms` have passed, then fades it out over `fadeMs`. */
export function holdScreenFlash(id: string, background: string, strength: number, ms: number, fadeMs: number): void {
  const duration = ms + fadeMs;
  playFlash(id, background, strength, ms, duration, (opacity, isLit) => [
    // Starts at full strength if the last flash is still lit. Reading its real opacity would force a layout during a
    // fight.
    { opacity: isLit ? opacity : 0, easing: "ease" },
    { opacity, offset: Math.min(ms, fadeMs) / duration },
    { opacity, offset: ms / duration, easing: "ease" },
    { opacity: 0 },
  ]);
}

function playFlash(
  id: string,
  background: string,
  strength: number,
  ms: number,
  duration: number,
  keyframes: Keyframes,
): void {
  emit("screenFlashed", id, ms);
  const softening = id === ALWAYS_FULL ? 1 : flashScale();
  const opacity = Math.min(1, strength) * softening;
  if (opacity <= 0) return;
  const flash = addScreenFlash(id);
  if (flash.background !== background) flash.element.style.background = background;
  flash.background = background;
  const isLit = flash.animation?.playState === "running";
  flash.animation?.cancel();
  flash.animation = flash.element.animate(keyframes(opacity, isLit), duration);
}

/** Returns the element of a flash. It is created on the first call. */
export function addScreenFlash(id: string): Flash {
  let flash = flashes.get(id);
  if (!flash) {
    const element = document.createElement("div");
    element.id = id;
    element.className = "screen-flash";
    element.ariaHidden = "true";
    document.body.append(element);
    flash = { element, background: "" };
    flashes.set(id, flash);
  }
  return flash;
}

exposeToConsole({ flashScreen });
