/**
 * Modal dialogs: questions, forms and panels over the game. They are `<dialog>` elements, so the browser keeps focus,
 * clicks and keys inside the topmost one.
 */
import { emit, on } from "../moments";

/** Opens a dialog on top of all others. While something covers the page, it waits until that is gone. */
export function showDialog(dialog: HTMLDialogElement): void {
  if (dialog.open) return;
  if (isPageCovered()) {
    setAside(dialog);
    return;
  }
  // `topDialog` relies on the dialogs being in the page in the order in which they were opened.
  document.body.append(dialog);
  dialog.showModal();
  emit("gameCovered");
}

/** One entry for each `coverPage` call that hasn't been undone. */
const covers = new Set<() => void>();
/** The dialogs that appear again once nothing covers the page. */
let hidden: HTMLDialogElement[] = [];

/** Whether something covers the page, such as a portal's ad. The player then sees nothing of the game. */
export const isPageCovered = () => covers.size > 0;

/** Takes a dialog off the page. It stays open, so that closing it works as usual. */
function setAside(dialog: HTMLDialogElement): void {
  dialog.remove();
  dialog.open = true;
  hidden.push(dialog);
}

/**
 * Makes room for something that covers the page, such as a portal's ad: open dialogs would be on top of it. The game
 * then ignores keys and gamepads. Returns a function that ends this and shows the dialogs again.
 */
export function coverPage(): () => void {
  for (const dialog of document.querySelectorAll<HTMLDialogElement>("dialog:modal")) setAside(dialog);
  function uncover(): void {
    covers.delete(uncover);
    if (isPageCovered()) return;
    const dialogs = hidden.filter((dialog) => dialog.open); // the others were closed in the meantime
    hidden = [];
    for (const dialog of dialogs) {
      dialog.open = false;
      showDialog(dialog);
    }
  }
  covers.add(uncover);
  emit("gameCovered");
  return uncover;
}

on(
  "ready",
  () => {
    // The first listener for keys, so that it can keep them from all others and from the focused button.
    const ignoreKey = (event: KeyboardEvent) => {
      if (!isPageCovered()) return;
      event.stopImmediatePropagation();
      if (event.key === "Enter" || event.key === " ") event.preventDefault();
    };
    window.addEventListener("keydown", ignoreKey, { capture: true });
  },
  { order: "first" },
);

/** The topmost open dialog. Called in every frame, so it uses a list that the browser caches. */
export function topDialog(): HTMLDialogElement | undefined {
  return [...document.getElementsByTagName("dialog")].findLast((dialog) => dialog.matches(":modal"));
}

/** Closes the topmost dialog, unless it prevents its `cancel` event. False if none is open. */
export function dismissTopDialog(): boolean {
  const dialog = topDialog();
  if (!dialog) return false;
  if (dialog.dispatchEvent(new Event("cancel", { cancelable: true }))) dialog.close();
  return true;
}
