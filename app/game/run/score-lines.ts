/** The gold lines that say what a score bonus paid; at most three stand at a time. */
import { formatScore } from "../core/tables";

const MOST_LINES = 3;
const SHOWN_MS = 2_600;

/** Comes up, stands, and leaves upwards. */
const MOTION: Keyframe[] = [
  { opacity: 0, transform: "translateY(8px)" },
  { opacity: 1, transform: "none", offset: 0.1 },
  { opacity: 1, transform: "none", offset: 0.85 },
  { opacity: 0, transform: "translateY(-10px)" },
];

let host: HTMLElement | null = null;

function openHost(): HTMLElement {
  const element = document.createElement("div");
  element.id = "dvScorePop";
  element.setAttribute("role", "status");
  element.setAttribute("aria-live", "polite");
  document.body.append(element);
  return element;
}

export function showScoreLine(label: string, points: number): void {
  if (!host?.isConnected) host = openHost();
  const line = document.createElement("div");
  line.textContent = `+${formatScore(points)}  ${label.toUpperCase()}`;
  host.append(line);
  while (host.childElementCount > MOST_LINES) host.firstElementChild?.remove();
  line.animate(MOTION, { duration: SHOWN_MS, easing: "ease-out", fill: "forwards" }).onfinish = () => line.remove();
}
