/** Replies to the pilot with a notice on the screen and a text for screen readers. */

import { setStatus } from "../../core/browser/speak";
import { ops } from "../../core/operations";

const NOTICE_ID = "menuReply";

/** A new reply replaces the last one: after ten quick upgrades, their notices would still appear during the next run. */
export function notify(text: string, kind: "" | "error" = ""): void {
  setStatus(text);
  ops.endNotices(NOTICE_ID);
  ops.showMegaToast(text, kind, { id: NOTICE_ID });
}
