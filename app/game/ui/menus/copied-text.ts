/** Texts that the pilot takes out of the game. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { define } from "../../core/operations";

declare module "../../core/operations" {
  interface Operations {
    /** Puts a text in the clipboard. Where the browser refuses, it shows it to copy by hand, and answers false. */
    copyText(text: string, title: string): Promise<boolean>;
  }
}

define("copyText", async (text, title) => {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    showText(text, title);
    return false;
  }
});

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
