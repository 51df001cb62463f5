import { speak } from "../../core/browser/speak";
import { ops } from "../../core/operations";

const SHOWN_MS = 2600;

/** A banner about the squad. It is also spoken to screen readers. */
export function showSquadBanner(title: string, text = "", color = "#49f5ff"): void {
  speak(`${title}. ${text}`, SHOWN_MS);
  ops.showBanner({ id: "coopBanner", about: "run", title, text, color, ms: SHOWN_MS });
}
