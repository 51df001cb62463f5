/**
 * Modal dialogs: questions, forms and panels over the game. They are `<dialog>` elements, so the browser keeps focus,
 * clicks and keys inside the topmost one.
 */

/** Opens a dialog on top of all others. */
export function showDialog(dialog: HTMLDialogElement): void {
  if (dialog.open) return;
  // `topDialog` relies on the dialogs being in the page in the order in which they were opened.
  document.body.append(dialog);
  dialog.showModal();
}

/** One entry for each `hideDialogs` call that hasn't been undone. */
const covers = new Set<() => void>();

/** Whether something covers the page, such as a portal's ad. Don't open a dialog then: it would be on top of that. */
export const isPageCovered = () => covers.size > 0;

/**
 * Hides all open dialogs to make room for something that can't be on top of them, such as a portal's ad. Returns a
 * function that shows them again. The dialogs get no events.
 */
export function hideDialogs(): () => void {
  const dialogs = [...document.querySelectorAll<HTMLDialogElement>("dialog:modal")];
  for (const dialog of dialogs) {
    dialog.remove();
    dialog.open = false;
  }
  function restore(): void {
    covers.delete(restore);
    for (const dialog of dialogs.splice(0)) showDialog(dialog);
  }
  covers.add(restore);
  return restore;
}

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
