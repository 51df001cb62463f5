/** News of the team, on the stage. */

import { speak } from "../../core/browser/spoken";
import { ops } from "../../core/operations";

const SHOWN_MS = 2600;

export function showNews(title: string, text = "", color = "#49f5ff"): void {
  speak(`${title}. ${text}`, SHOWN_MS);
  ops.showBanner({ id: "coopBanner", about: "run", title, text, color, ms: SHOWN_MS });
}
