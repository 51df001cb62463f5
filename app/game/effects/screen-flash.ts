/** Every flash over the whole screen goes through here, so that reduced motion softens all of them. */
import { define } from "../core/operations";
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
  let flash = document.getElementById(id);
  if (!flash) {
    flash = document.createElement("div");
    flash.id = id;
    flash.className = "screen-flash";
    flash.ariaHidden = "true";
    document.body.append(flash);
  }
  flash.style.background = background;
  const opacity = Math.min(1, strength) * (prefersReducedMotion() ? REDUCED_MOTION : 1);
  flash.animate({ opacity: [opacity, 0] }, { duration: ms, easing: "ease-out" });
});
