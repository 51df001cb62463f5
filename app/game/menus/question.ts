/** Questions to the pilot, answered with OK or Cancel in the page itself. */
import { html, render } from "lit-html";
import { define } from "../core/operations";

declare module "../core/operations" {
  interface Operations {
    /** Asks the pilot; true for OK. Whatever lies behind waits. */
    askPilot(question: string): Promise<boolean>;
  }
}

define("askPilot", (question) => {
  const dialog = document.createElement("dialog");
  dialog.className = "question";
  dialog.setAttribute("aria-label", "Question");
  render(
    html`<form method="dialog">
      <p>${question}</p>
      <menu>
        <button class="dv-btn" value="">Cancel</button>
        <button class="dv-btn primary" value="ok" autofocus>OK</button>
      </menu>
    </form>`,
    dialog,
  );
  document.body.append(dialog);
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog.returnValue === "ok");
    });
    dialog.showModal();
  });
});
