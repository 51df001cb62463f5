/** Short notices in the top right corner: what has just happened, gone after a moment. */
import { define } from "../core/operations";
import { page } from "../core/page-elements";

declare module "../core/operations" {
  interface Operations {
    /** Shows a notice for 2.7 s. Kinds: "level", "route", "diag", "error". */
    showMegaToast(text: string, kind?: string): void;
  }
}

const SHOWN_MS = 2700;
/** More at once would cover the screen; the others wait for a place. */
const MOST_AT_ONCE = 3;
const waiting: HTMLElement[] = [];

function stack(): HTMLElement {
  const known = document.getElementById("virizaMegaToastWrap");
  if (known) return known;
  const made = document.createElement("div");
  made.id = "virizaMegaToastWrap";
  made.role = "status";
  document.body.append(made);
  return made;
}

define("showMegaToast", (text, kind = "") => {
  const toast = document.createElement("p");
  toast.className = `viriza-mega-toast ${kind}`.trim();
  toast.textContent = text;
  // Said once: the status line may have spoken it already.
  toast.ariaHidden = String(page.statusDisplay?.textContent === text);
  waiting.push(toast);
  showNext();
});

function showNext(): void {
  const shown = stack();
  while (waiting.length > 0 && shown.childElementCount < MOST_AT_ONCE) {
    const toast = waiting.shift() as HTMLElement;
    shown.append(toast);
    setTimeout(() => {
      toast.remove();
      showNext();
    }, SHOWN_MS);
  }
}
