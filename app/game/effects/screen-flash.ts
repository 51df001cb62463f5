/** Every flash over the whole screen goes through here, so that reduced motion and the pilot's comfort soften all of them. */
import { define } from "../core/operations";
import { services } from "../core/services";
import { prefersReducedMotion } from "./burst-scale";

declare module "../core/operations" {
  interface Operations {
    /**
     * Lights up the whole screen and lets it fade over `ms`. Each kind of flash has
     * its own element under its own id, and a new flash starts it afresh.
     */
    flashScreen(id: string, background: string, strength: number, ms: number): void;
  }
}

const REDUCED_MOTION = 0.38;

define("flashScreen", (id, background, strength, ms) => {
  const opacity =
    Math.min(1, strength) * (prefersReducedMotion() ? REDUCED_MOTION : 1) * (services.__virizaA11y?.flashScale ?? 1);
  if (opacity <= 0) return;
  const flash = screenFlashElement(id);
  flash.style.background = background;
  for (const running of flash.getAnimations()) running.cancel();
  flash.animate({ opacity: [opacity, 0] }, { duration: ms, easing: "ease-out" });
});

/** The element of a kind of flash; it is there from its first use on. */
export function screenFlashElement(id: string): HTMLElement {
  const known = document.getElementById(id);
  if (known) return known;
  const flash = document.createElement("div");
  flash.id = id;
  flash.className = "screen-flash";
  flash.ariaHidden = "true";
  document.body.append(flash);
  return flash;
}
