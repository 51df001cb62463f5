/** Answers the pilot's own act: in the status line, which screen readers speak, and as a short notice. */

import { setStatus } from "../../core/browser/spoken";
import { ops } from "../../core/operations";

export function tellPilot(text: string, kind: "" | "error" = ""): void {
  setStatus(text);
  ops.showMegaToast(text, kind);
}
