/** What the game says in passing to those who hear it. What must be seen goes to the stage or the notices as well. */
import { clock } from "../loop/clock";
import { run } from "../state/run";
import { page, setHudText } from "./page-elements";

/** Says something for so many ms, in the place of the status line. A later one takes its place. */
export function speak(text: string, duration: number): void {
  run.damageNoticeText = text;
  run.damageNoticeUntil = clock.now() + duration;
}

/** Writes the status line, which screen readers speak. */
export function setStatus(text: string): void {
  setHudText(page.statusDisplay, text);
}
