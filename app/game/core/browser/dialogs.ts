/**
 * What is open over the game's own screens. Questions, forms and panels are `<dialog>` elements that open here: the
 * browser keeps focus and clicks inside the topmost one, and the keys are its own.
 */

/** Opens a dialog over all others. */
export function showDialog(dialog: HTMLDialogElement): void {
  if (dialog.open) return;
  // They stand in the page in the order in which they lie over each other.
  document.body.append(dialog);
  dialog.showModal();
}

/** What lies over the page and its dialogs. */
const covers = new Set<() => void>();

/** Whether something lies over the page, such as a portal's ad. A dialog that opened now would lie over that. */
export const isCovered = () => covers.size > 0;

/**
 * Takes all open dialogs out of the way of something that can't lie over them, such as a portal's ad. The answer brings
 * them back; none of them hears of it.
 */
export function setDialogsAside(): () => void {
  const dialogs = [...document.querySelectorAll<HTMLDialogElement>("dialog:modal")];
  for (const dialog of dialogs) {
    dialog.remove();
    dialog.open = false;
  }
  function bringBack(): void {
    covers.delete(bringBack);
    for (const dialog of dialogs.splice(0)) showDialog(dialog);
  }
  covers.add(bringBack);
  return bringBack;
}

/** Asked in every frame of a fight: the browser keeps this list, and need not search the page for it. */
export function topDialog(): HTMLDialogElement | undefined {
  return [...document.getElementsByTagName("dialog")].findLast((dialog) => dialog.matches(":modal"));
}

/** Closes the topmost dialog, unless it refuses its `cancel` event; false when none is open. */
export function dismissTopDialog(): boolean {
  const dialog = topDialog();
  if (!dialog) return false;
  if (dialog.dispatchEvent(new Event("cancel", { cancelable: true }))) dialog.close();
  return true;
}
