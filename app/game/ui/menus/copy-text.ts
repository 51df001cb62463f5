/** Copies text to the clipboard. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { exposeToConsole } from "../../core/console-names";

/** If the browser refuses, this shows the text in a dialog, to copy it by hand, and returns false. */
export async function copyText(text: string, title: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    showText(text, title);
    return false;
  }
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
