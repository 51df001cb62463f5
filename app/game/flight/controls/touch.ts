/** Flying by thumbs: the stick on the left, and the cockpit's own buttons on the right, which act on the press. */
import { buildTouchStick } from "./touch-stick";

/** For so long after a press its click is the same tap. */
const SAME_TAP_MS = 800;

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
  actOnPress(document.querySelector<HTMLElement>('#virizaV40Hud [data-place="actions"]') as HTMLElement);
}

/** A thumb that presses a button wants it now, not when it lifts. */
function actOnPress(buttons: HTMLElement): void {
  let pressedAt = Number.NEGATIVE_INFINITY;
  buttons.addEventListener("pointerdown", (event) => {
    const button = (event.target as Element).closest("button");
    if (!button || event.pointerType === "mouse") return;
    event.preventDefault();
    pressedAt = event.timeStamp;
    button.click();
  });
  buttons.addEventListener(
    "click",
    (event) => {
      // A click of the keyboard or of this page has no place on the screen's glass.
      const isSameTap = event.isTrusted && event.detail > 0 && event.timeStamp - pressedAt < SAME_TAP_MS;
      if (isSameTap) event.stopImmediatePropagation();
    },
    { capture: true },
  );
}
