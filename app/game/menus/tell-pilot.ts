/** Answers the pilot's own act: in the status line, which screen readers speak, and as a short notice. */
import { ops } from "../core/operations";
import { page, setHudText } from "../core/page-elements";

export function tellPilot(text: string, kind: "" | "error" = ""): void {
  setHudText(page.statusDisplay, text);
  ops.showMegaToast(text, kind);
}
