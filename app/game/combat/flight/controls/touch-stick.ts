/** The stick for the left thumb: it jumps under the finger, steers while it is held, and glides home when it is let go. */
import { pushStick, releaseStick, THUMB_STICK } from "../stick-movement";
import { canControlGameplay } from "./trigger";

/** How far the knob goes from the middle of its ring, in widths of the ring. */
const REACH = 0.34;
/** Least room between the ring and the window's edge, in pixels. */
const MARGIN = 6;

let stick: HTMLElement;
let knob: HTMLElement;

/** The finger that holds the stick. */
let holder: number | null = null;
/** Where the ring lay when the hold began. */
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
  stick.addEventListener("pointerdown", (event) => hold(stick, event));
  zone.addEventListener("pointerdown", (event) => {
    if (event.pointerType !== "mouse") hold(zone, event, true);
  });
  for (const element of [stick, zone]) {
    element.addEventListener("pointermove", move);
    for (const end of ["pointerup", "pointercancel", "lostpointercapture"] as const) {
      element.addEventListener(end, ({ pointerId }) => pointerId === holder && letGo());
    }
  }
  window.addEventListener("resize", () => letGo(false));
  window.addEventListener("blur", () => letGo(false));
  return [zone, stick];
}

function hold(pressed: HTMLElement, event: PointerEvent, isFloating = false): void {
  if (holder !== null || !canControlGameplay()) return;
  event.preventDefault();
  holder = event.pointerId;
  stick.classList.add("held");
  if (isFloating) floatTo(event.clientX, event.clientY);
  ring = stick.getBoundingClientRect();
  try {
    pressed.setPointerCapture(holder);
  } catch {
    // The finger then steers only while it stays on the element.
  }
  move(event);
}

/** Puts the middle of the ring under the thumb, all of it inside the window. */
function floatTo(x: number, y: number): void {
  stick.style.translate = "none";
  const home = stick.getBoundingClientRect();
  const half = home.width / 2;
  const within = (value: number, size: number) => Math.min(size - half - MARGIN, Math.max(half + MARGIN, value)) - half;
  const left = Math.round(within(x, window.innerWidth) - home.left);
  const top = Math.round(within(y, window.innerHeight) - home.top);
  stick.style.translate = `${left}px ${top}px`;
}

function move(event: PointerEvent): void {
  // A thumb that lay on the glass through a menu steers on.
  if (holder === null && event.pointerType === "touch" && event.buttons > 0 && stick.checkVisibility()) {
    const pressed = event.currentTarget as HTMLElement;
    hold(pressed, event, pressed !== stick);
    return;
  }
  if (event.pointerId !== holder) return;
  const reach = REACH * ring.width;
  const x = event.clientX - ring.left - ring.width / 2;
  const y = event.clientY - ring.top - ring.height / 2;
  const scale = 1 / Math.max(reach, Math.hypot(x, y));
  pushStick(THUMB_STICK, x * scale, y * scale);
  knob.style.translate = `${x * scale * reach}px ${y * scale * reach}px`;
}

/** The ship is free again. The stick goes home, at a glide or at once. */
function letGo(isGliding = true): void {
  if (holder === null) return;
  holder = null;
  releaseStick(THUMB_STICK);
  knob.style.translate = "";
  stick.classList.remove("held");
  stick.classList.toggle("gliding", isGliding);
  stick.style.translate = "";
}

/** Whatever comes over the fight takes the stick out of the hand. */
export function checkTouchStick(): void {
  if (holder !== null && !canControlGameplay()) letGo(false);
}
