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
  stack().append(toast);
  setTimeout(() => toast.remove(), SHOWN_MS);
});
