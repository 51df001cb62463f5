/** When the page may load itself anew: it costs the pilot no run, no room and no typed word. */
import { topDialog } from "../core/browser/dialogs";
import { services } from "../core/services";
import { run } from "../core/state/run";

type Field = HTMLInputElement | HTMLTextAreaElement;

/** Fields with words of the pilot's own. Others may have been filled in by the game or the browser. */
const typedInto = new WeakSet<EventTarget>();

function holdsWords(field: Field): boolean {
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
      (field) => field.checkVisibility() && holdsWords(field),
    )
  );
}

export function noteTyping(): void {
  document.addEventListener("input", ({ target }) => target && typedInto.add(target), { capture: true });
}
