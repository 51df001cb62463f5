/** Decides when the page may reload by itself: only if the player loses no run, no squad and no typed text. */
import { topDialog } from "../core/browser/dialogs";
import { services } from "../core/services";
import { run } from "../core/state/run";

type Field = HTMLInputElement | HTMLTextAreaElement;

/** Fields that the player has typed into. Others may have been filled in by the game or the browser. */
const typedInto = new WeakSet<EventTarget>();

function hasTypedText(field: Field): boolean {
  if (field.value === "") return false;
  return field === document.activeElement || (typedInto.has(field) && field.matches(":read-write"));
}

export function maySafelyReload(): boolean {
  const isInRoom = /^\s*[a-z0-9]{3,10}\s*$/i.test(services.virizaOnlineCoopV48?.getRoom() ?? "");
  return (
    !run.gameRunning &&
    document.getElementById("dvMenu")?.classList.contains("dv-open") === true &&
    !topDialog() &&
    !isInRoom &&
    ![...document.querySelectorAll<Field>("input, textarea")].some(
      (field) => field.checkVisibility() && hasTypedText(field),
    )
  );
}

export function watchTyping(): void {
  document.addEventListener("input", ({ target }) => target && typedInto.add(target), { capture: true });
}
