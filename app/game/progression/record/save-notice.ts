/** Tells that the record could not be saved: to the player at most once a minute, to the page each time. */
import { ops } from "../../core/operations";

const SAVE_FAILED = "Online session could not be updated.";
const NOTICE_GAP_MS = 60_000;

let nextNoticeAt = 0;

export function tellSaveFailed(now: number): void {
  Object.assign(window, { __virizaSaveNotice: SAVE_FAILED });
  window.dispatchEvent(new Event("viriza-save-error"));
  if (now < nextNoticeAt) return;
  nextNoticeAt = now + NOTICE_GAP_MS;
  ops.showMegaToast(SAVE_FAILED, "error");
}
