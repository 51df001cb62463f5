/** Answers the pilot's own act: in the status line, which screen readers speak, and as a short notice. */
import { ops } from "../core/operations";
import { setStatus } from "../core/spoken";

export function tellPilot(text: string, kind: "" | "error" = ""): void {
  setStatus(text);
  ops.showMegaToast(text, kind);
}
