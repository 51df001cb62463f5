/** What the game says to the pilot while a run goes on. */
import { clock } from "./clock";
import { page, setHudText } from "./page-elements";
import { run } from "./run";

/** Writes the status line, which screen readers speak. */
export function setStatus(text: string): void {
  setHudText(page.statusDisplay, text);
}

/** Shows a notice on the HUD for a while; the status line says it too. */
export function showNotice(text: string, durationMs: number): void {
  run.damageNoticeText = text;
  run.damageNoticeUntil = clock.now() + durationMs;
  setStatus(text);
}
