/** Asks the player to confirm something with OK or Cancel. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { define, ops } from "../../core/operations";
import { isSectorCleared, run } from "../../core/state/run";

declare module "../../core/operations" {
  interface Operations {
    /** Returns true for OK. */
    askPilot(question: string): Promise<boolean>;
    /**
     * Call this before anything that ends the current run, such as logging out or starting another sector. Returns true
     * if the player confirms it, or if there is no run. `loss` describes what else would be lost.
     */
    mayLeaveRun(question: string, loss?: string): Promise<boolean>;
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
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog.returnValue === "ok");
    });
    showDialog(dialog);
  });
});

define("mayLeaveRun", async (question, loss) => {
  if (!run.gameRunning) return true;
  const modeLoss = run.mode ? "This run's result will not count." : "";
  const sectorLoss = isSectorCleared() ? "" : "This will CANCEL your current sector immediately.";
  const losses = [sectorLoss, modeLoss, loss].filter(Boolean).join("\n");
  return ops.askPilot(losses ? [question, losses, "Continue?"].join("\n\n") : question);
});
