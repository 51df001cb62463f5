/** The on-screen stick for the left thumb. It moves under the finger, and slides back when released. */
import { shooting } from "../../../core/state/settings";
import { findTargetFromMouseEvent } from "../../threats/target-under-pointer";
import { pushStick, releaseStick, THUMB_STICK } from "../stick-movement";
import { setManualTarget } from "./manual-target";
import { canControlGameplay } from "./trigger";

/** Maximum distance of the knob from the ring's centre, as a share of the ring's width. */
const KNOB_RANGE = 0.34;
/** Minimum distance between the ring and the window's edge, in pixels. */
const MARGIN = 6;

let stick: HTMLElement;
let knob: HTMLElement;

/** Id of the pointer that holds the stick. */
let activePointer: number | null = null;
/** The ring's position when it was grabbed. */
let ring: DOMRect;

export function buildTouchStick(): HTMLElement[] {
  stick = document.createElement("div");
  knob = document.createElement("i");
  const zone = document.createElement("div");
  stick.id = "virizaTouchStick";
  stick.role = "img";
  stick.ariaLabel = "Move ship";
  stick.append(knob);
  zone.id = "virizaTouchZone";
  zone.ariaHidden = "true";
  stick.addEventListener("pointerdown", (event) => grab(stick, event));
  zone.addEventListener("pointerdown", (event) => {
    if (event.pointerType === "mouse") return;
    // The zone covers half of all targets.
    if (shooting.aim === "manual") setManualTarget(findTargetFromMouseEvent(event));
    grab(zone, event, true);
  });
  for (const element of [stick, zone]) {
    element.addEventListener("pointermove", move);
    for (const end of ["pointerup", "pointercancel", "lostpointercapture"] as const) {
      element.addEventListener(end, ({ pointerId }) => pointerId === activePointer && release());
    }
  }
  window.addEventListener("resize", () => release(false));
  window.addEventListener("blur", () => release(false));
  return [zone, stick];
}

/** Starts steering. If the finger is beside the stick, the stick moves under it. */
function grab(element: HTMLElement, event: PointerEvent, isBeside = false): void {
  if (activePointer !== null || !canControlGameplay()) return;
  event.preventDefault();
  activePointer = event.pointerId;
  stick.classList.add("held");
  if (isBeside) moveStickTo(event.clientX, event.clientY);
  ring = stick.getBoundingClientRect();
  try {
    element.setPointerCapture(activePointer);
  } catch {
    // Steering still works while the finger stays on the element.
  }
  move(event);
}

/** Centres the ring under the thumb, but keeps all of it inside the window. */
function moveStickTo(x: number, y: number): void {
  stick.style.translate = "none";
  const home = stick.getBoundingClientRect();
  const half = home.width / 2;
  const clampEdge = (centre: number, windowSize: number) =>
    Math.min(windowSize - half - MARGIN, Math.max(half + MARGIN, centre)) - half;
  const left = Math.round(clampEdge(x, window.innerWidth) - home.left);
  const top = Math.round(clampEdge(y, window.innerHeight) - home.top);
  stick.style.translate = `${left}px ${top}px`;
}

function move(event: PointerEvent): void {
  // A thumb that stayed on the screen while a menu was open continues to steer.
  if (activePointer === null && event.pointerType === "touch" && event.buttons > 0 && stick.checkVisibility()) {
    const element = event.currentTarget as HTMLElement;
    grab(element, event, element !== stick);
    return;
  }
  if (event.pointerId !== activePointer) return;
  const range = KNOB_RANGE * ring.width;
  const x = event.clientX - ring.left - ring.width / 2;
  const y = event.clientY - ring.top - ring.height / 2;
  const scale = 1 / Math.max(range, Math.hypot(x, y));
  pushStick(THUMB_STICK, x * scale, y * scale);
  knob.style.translate = `${x * scale * range}px ${y * scale * range}px`;
}

/** Stops steering, and moves the stick back to its place, animated or at once. */
function release(isAnimated = true): void {
  if (activePointer === null) return;
  activePointer = null;
  releaseStick(THUMB_STICK);
  knob.style.translate = "";
  stick.classList.remove("held");
  stick.classList.toggle("gliding", isAnimated);
  stick.style.translate = "";
}

/** Releases the stick if a menu or dialog has opened. */
export function checkTouchStick(): void {
  if (activePointer !== null && !canControlGameplay()) release(false);
}
