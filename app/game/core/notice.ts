/** The notice that overrides the status line for a while. A later one takes its place. */
import { clock } from "./clock";
import { run } from "./run";

/** Shows a notice for so many ms. */
export function showNotice(text: string, duration: number): void {
  run.damageNoticeText = text;
  run.damageNoticeUntil = clock.now() + duration;
}
