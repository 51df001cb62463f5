/** How large the cockpit is drawn in a window, and in which of its three layouts. */
import { displayUiScale } from "../../core/browser/runtime-profile";

/** A desk's screen, a phone held upright, a phone lying down. */
export type CockpitLayout = "wide" | "upright" | "lying";

/** The least width and height that each layout needs, in pixels of its own. The pilot's wish for a larger cockpit ends there. */
const ROOM = { wide: [900, 520], upright: [344, 664], lying: [640, 376] } as const;

export function fitCockpit(width: number, height: number, wished: number): { layout: CockpitLayout; zoom: number } {
  const scale = displayUiScale(width, height);
  const isWide = width / scale >= ROOM.wide[0] && height / scale >= ROOM.wide[1];
  const layout = isWide ? "wide" : height > width ? "upright" : "lying";
  const most = Math.min(width / ROOM[layout][0], height / ROOM[layout][1]);
  return { layout, zoom: Math.min(wished * scale, most) };
}
