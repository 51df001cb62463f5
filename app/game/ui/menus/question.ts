/** Questions to the pilot, answered with OK or Cancel in the page itself. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { define, ops } from "../../core/operations";
import { isSectorWon, run } from "../../core/state/run";

declare module "../../core/operations" {
  interface Operations {
    /** Asks the pilot; true for OK. Whatever lies behind waits. */
    askPilot(question: string): Promise<boolean>;
    /**
     * Asks before a run that is going is given up on purpose, for another sector, another mode or a log-out; true when
     * none is going. `loss` says what goes with it.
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
  const sectorLoss = isSectorWon() ? "" : "This will CANCEL your current sector immediately.";
  const price = [sectorLoss, modeLoss, loss].filter(Boolean).join("\n");
  return ops.askPilot(price ? [question, price, "Continue?"].join("\n\n") : question);
});
