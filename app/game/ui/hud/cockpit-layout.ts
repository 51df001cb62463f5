/** Picks the layout and the zoom of the cockpit for the size of the window. */
import { displayUiScale, getViewportSize } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { gameplay } from "../../core/state/settings";

/** Desktop screens, phones in portrait, and phones in landscape. */
type CockpitLayout = "wide" | "upright" | "lying";

/** The width and height that each layout needs at a zoom of 1, in pixels. This limits the HUD scale of the settings. */
const MIN_SIZE = { wide: [900, 520], upright: [344, 664], lying: [640, 376] } as const;

let layout: CockpitLayout = "wide";

export function cockpitLayout(): CockpitLayout {
  return layout;
}

/** The window without a phone's notch and home bar. */
function safeSize(): { width: number; height: number } {
  const { width, height } = getViewportSize();
  const style = getComputedStyle(document.documentElement);
  const inset = (side: string) => Number.parseFloat(style.getPropertyValue(`--safe-${side}`)) || 0;
  return { width: width - inset("left") - inset("right"), height: height - inset("top") - inset("bottom") };
}

function updateLayout(): void {
  const { width, height } = safeSize();
  const scale = displayUiScale(width, height);
  const isWide = width / scale >= MIN_SIZE.wide[0] && height / scale >= MIN_SIZE.wide[1];
  layout = isWide ? "wide" : height > width ? "upright" : "lying";
  const [minWidth, minHeight] = MIN_SIZE[layout];
  const zoom = Math.min(gameplay.hudScale * scale, width / minWidth, height / minHeight);
  const cockpit = document.getElementById("virizaV40Hud") as HTMLElement;
  cockpit.dataset.layout = layout;
  cockpit.style.setProperty("--hud-zoom", String(zoom));
}

on("ready", updateLayout);
// First, because other listeners read the layout.
on("layoutChanged", updateLayout, { order: "first" });

/** The box of a cockpit element in window pixels. Safari measures zoomed elements in their own pixels. */
export function boxInWindow(element: Element): DOMRect {
  const { left, top, width, height } = element.getBoundingClientRect();
  const cockpit = document.getElementById("virizaV40Hud") as HTMLElement;
  const scale = window.innerWidth / (cockpit.getBoundingClientRect().width || window.innerWidth); // 0 while hidden
  return new DOMRect(left * scale, top * scale, width * scale, height * scale);
}
