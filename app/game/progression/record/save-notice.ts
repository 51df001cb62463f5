import { ops } from "../../core/operations";

const SAVE_FAILED = "Online session could not be updated.";
const NOTICE_GAP_MS = 60_000;

let nextNoticeAt = 0;

/** Dispatches `viriza-save-error` for every failed save, but shows the player a notice at most once a minute. */
export function reportSaveFailed(now: number): void {
  Object.assign(window, { __virizaSaveNotice: SAVE_FAILED });
  window.dispatchEvent(new Event("viriza-save-error"));
  if (now < nextNoticeAt) return;
  nextNoticeAt = now + NOTICE_GAP_MS;
  ops.showMegaToast(SAVE_FAILED, "error");
}
