/** Touch controls: a stick on the left, and the cockpit's buttons on the right. */
import { buildTouchStick } from "./touch-stick";

export function installTouchControls(): void {
  const isTouchFirst = matchMedia("(pointer: coarse)").matches;
  if (navigator.maxTouchPoints < 1 && !isTouchFirst) return;
  const { classList } = document.documentElement;
  classList.toggle("viriza-touch-game", isTouchFirst);
  // On a laptop with a touch screen, show the touch controls only while the player uses them.
  if (!isTouchFirst) {
    const onPointer = ({ pointerType }: PointerEvent) => classList.toggle("viriza-touch-game", pointerType === "touch");
    document.addEventListener("pointerdown", onPointer, { capture: true, passive: true });
    document.addEventListener("pointermove", onPointer, { capture: true, passive: true });
  }
  const controls = document.createElement("section");
  controls.id = "virizaTouchControls";
  controls.ariaLabel = "Touch flight controls";
  controls.append(...buildTouchStick());
  document.body.append(controls);
  document.getElementById("virizaV40Hud")?.addEventListener("touchstart", clickOnTouchStart, { passive: false });
  document.addEventListener("touchend", clickWhileSteering, { passive: false });
}

/**
 * HUD buttons react as soon as they are touched, not when the finger lifts. Also, browsers send no click event while
 * another finger is on the screen.
 */
function clickOnTouchStart(event: TouchEvent): void {
  const button = (event.target as Element).closest("button");
  if (!button) return;
  // Prevents a second click. While another finger steers there would be none, and the event isn't cancelable.
  if (event.cancelable) event.preventDefault();
  button.click();
}

/**
 * The same for menus, where the thumb that was steering often still rests on the screen. There, buttons react when the
 * finger lifts, because a touch may also be the start of a scroll.
 */
function clickWhileSteering(event: TouchEvent): void {
  const button = (event.target as Element).closest("button");
  const [finger] = event.changedTouches;
  if (!button || !finger || event.touches.length === 0 || button.closest("#virizaV40Hud")) return;
  if (!button.contains(document.elementFromPoint(finger.clientX, finger.clientY))) return;
  if (event.cancelable) event.preventDefault();
  button.click();
}
