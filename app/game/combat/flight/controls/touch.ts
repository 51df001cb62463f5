/** Flying by thumbs: the stick on the left, and the cockpit's own buttons on the right. */
import { buildTouchStick } from "./touch-stick";

export function installTouchControls(): void {
  const isTouchFirst = matchMedia("(pointer: coarse)").matches;
  if (navigator.maxTouchPoints < 1 && !isTouchFirst) return;
  const { classList } = document.documentElement;
  classList.toggle("viriza-touch-game", isTouchFirst);
  // A laptop with a touch screen shows what suits the hand that is at work.
  if (!isTouchFirst) {
    const noteHand = ({ pointerType }: PointerEvent) => classList.toggle("viriza-touch-game", pointerType === "touch");
    document.addEventListener("pointerdown", noteHand, { capture: true, passive: true });
    document.addEventListener("pointermove", noteHand, { capture: true, passive: true });
  }
  const controls = document.createElement("section");
  controls.id = "virizaTouchControls";
  controls.ariaLabel = "Touch flight controls";
  controls.append(...buildTouchStick());
  document.body.append(controls);
  document.getElementById("virizaV40Hud")?.addEventListener("touchstart", actOnPress, { passive: false });
  document.addEventListener("touchend", actBesideThumb, { passive: false });
}

/**
 * A thumb that presses a button wants it now, not when it lifts; and while another finger holds the stick, the browser
 * makes no click of a tap.
 */
function actOnPress(event: TouchEvent): void {
  const button = (event.target as Element).closest("button");
  if (!button) return;
  // No click follows. Beside a finger that steers there is none anyway, and nothing that could be prevented.
  if (event.cancelable) event.preventDefault();
  button.click();
}

/** The same in menus, where a press may still become a scroll: the thumb that steered until now often rests on the glass. */
function actBesideThumb(event: TouchEvent): void {
  const button = (event.target as Element).closest("button");
  const [finger] = event.changedTouches;
  if (!button || !finger || event.touches.length === 0 || button.closest("#virizaV40Hud")) return;
  if (!button.contains(document.elementFromPoint(finger.clientX, finger.clientY))) return;
  if (event.cancelable) event.preventDefault();
  button.click();
}
