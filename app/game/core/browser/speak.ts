/** Text for screen readers. Show important things in a banner or a toast as well. */
import { clock } from "../loop/clock";
import { run } from "../state/run";
import { page, setHudText } from "./page-elements";

/** Puts a text into the status line for this time. The next call replaces it. */
export function speak(text: string, duration: number): void {
  run.damageNoticeText = text;
  run.damageNoticeUntil = clock.now() + duration;
}

/** Sets the status line, which screen readers read out. */
export function setStatus(text: string): void {
  setHudText(page.statusDisplay, text);
}
