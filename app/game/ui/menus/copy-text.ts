/** Copies text to the clipboard. */
import { html, render } from "lit-html";
import { showDialog, topDialog } from "../../core/browser/dialogs";
import { exposeToConsole } from "../../core/console-names";

/** Returns false if the browser refuses. */
export async function writeToClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copySelection(text); // without https, browsers have no `navigator.clipboard`
  }
}

function copySelection(text: string): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const field = document.createElement("textarea");
  field.style.cssText = "position: fixed; opacity: 0";
  field.readOnly = true; // otherwise phones open their keyboard
  field.value = text;
  (topDialog() ?? document.body).append(field); // nothing can be selected behind an open dialog
  field.select();
  const isCopied = document.execCommand("copy");
  field.remove();
  focused?.focus({ preventScroll: true });
  return isCopied;
}

/** If the browser refuses, this shows the text in a dialog, to copy it by hand, and returns false. */
export async function copyText(text: string, title: string): Promise<boolean> {
  const isCopied = await writeToClipboard(text);
  if (!isCopied) showText(text, title);
  return isCopied;
}

function showText(text: string, title: string): void {
  const dialog = document.createElement("dialog");
  dialog.className = "question";
  dialog.setAttribute("aria-label", title);
  render(
    html`<form method="dialog">
      <p>${title}</p>
      <textarea readonly rows=${text.includes("\n") ? 12 : 2} aria-label=${title} .value=${text}></textarea>
      <button class="dv-btn primary">OK</button>
    </form>`,
    dialog,
  );
  dialog.addEventListener("close", () => dialog.remove());
  showDialog(dialog);
  dialog.querySelector("textarea")?.select();
}

exposeToConsole({ copyText });
