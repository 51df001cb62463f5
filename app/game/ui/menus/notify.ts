/** Replies to the pilot with a notice on the screen and a text for screen readers. */

import { setStatus } from "../../core/browser/speak";
import { ops } from "../../core/operations";

export function notify(text: string, kind: "" | "error" = ""): void {
  setStatus(text);
  ops.showMegaToast(text, kind);
}
