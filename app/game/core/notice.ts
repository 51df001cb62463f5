/** What the game says to the pilot in passing. */
import { clock } from "./clock";
import { page, setHudText } from "./page-elements";
import { run } from "./run";

/** Shows a notice for so many ms, in the place of the status line. A later one takes its place. */
export function showNotice(text: string, duration: number): void {
  run.damageNoticeText = text;
  run.damageNoticeUntil = clock.now() + duration;
}

/** Writes the status line, which screen readers speak. */
export function setStatus(text: string): void {
  setHudText(page.statusDisplay, text);
}
