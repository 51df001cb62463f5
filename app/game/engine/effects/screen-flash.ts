/** Every flash over the whole screen goes through here, so that reduced motion and the pilot's comfort soften them. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { flashScale } from "../../core/state/settings";
import { prefersReducedMotion } from "./burst-scale";

const REDUCED_MOTION = 0.38;
/** Too faint to dazzle: a mere glow at the screen's edge, which answers a move of the pilot's own. */
const GENTLE = "dvDodgeFlash";

/** One kind of flash. It remembers what it was last: in a fight the same ones come many times a second. */
interface Flash {
  element: HTMLElement;
  background: string;
  fading?: Animation;
}

const flashes = new Map<string, Flash>();

/**
 * Lights up the whole screen and lets it fade over `ms`. With a `swell` it comes in so many ms, stays until `ms` are
 * over, and goes as it came. Each kind of flash has its own element under its own id; a new flash starts it afresh.
 */
export function flashScreen(id: string, background: string, strength: number, ms: number, swell?: number): void {
  emit("screenFlashed", id, ms);
  const softening = id === GENTLE ? 1 : (prefersReducedMotion() ? REDUCED_MOTION : 1) * flashScale();
  const opacity = Math.min(1, strength) * softening;
  if (opacity <= 0) return;
  const flash = addScreenFlash(id);
  if (flash.background !== background) flash.element.style.background = background;
  flash.background = background;
  const [frames, duration] = swell === undefined ? fade(opacity, ms) : stay(flash, opacity, ms, swell);
  flash.fading?.cancel();
  flash.fading = flash.element.animate(frames, duration);
}

type Light = [frames: Keyframe[], duration: number];

const fade = (opacity: number, ms: number): Light => [[{ opacity, easing: "ease-out" }, { opacity: 0 }], ms];

function stay({ fading }: Flash, opacity: number, ms: number, swell: number): Light {
  // What is still bright stays so. Asking how bright it is would lay out the page in mid-fight.
  const from = fading?.playState === "running" ? opacity : 0;
  const duration = ms + swell;
  const frames = [
    { opacity: from, easing: "ease" },
    { opacity, offset: Math.min(ms, swell) / duration },
    { opacity, offset: ms / duration, easing: "ease" },
    { opacity: 0 },
  ];
  return [frames, duration];
}

/** The element of a kind of flash is there from its first use on, or from this call. */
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
