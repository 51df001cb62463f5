/**
 * Covers the game while the pilot's data loads. At the start of the page, the boot overlay (boot-overlay.ts) shows its
 * message instead, so that the player sees only one loading screen.
 */
import { html, render } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { showDialog } from "../../core/browser/dialogs";
import { publish } from "../../core/services";

declare module "../../core/services" {
  interface Services {
    /** After `show`, always call `hide`, even if loading fails. */
    VirizaLoadingScreen: {
      show(message?: string, heading?: string): void;
      /** Without a message, the last one stays. */
      update(percent: number, message?: string): void;
      hide(): void;
    };
  }
}

/** The bar starts here, so that it isn't empty. */
const START_PERCENT = 12;

const shown = { heading: "", message: "", percent: 0 };
let isLoading = false;
let dialog: HTMLDialogElement | undefined;

/** Empty if nothing is being loaded. */
export function loadingMessage(): string {
  return isLoading ? shown.message : "";
}

function createDialog(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "virizaMegaLoading";
  element.setAttribute("aria-labelledby", "virizaMegaLoadingTitle");
  element.setAttribute("aria-describedby", "virizaMegaLoadingStatus");
  element.addEventListener("cancel", (event) => event.preventDefault());
  return element;
}

/** Shows the loading screen if something is loading and the boot overlay has gone. */
export function showIfLoading(): void {
  if (!isLoading || document.querySelector("#dvBoot:not(.done)")) return;
  dialog ??= createDialog();
  draw();
  showDialog(dialog);
}

function draw(): void {
  if (!dialog) return;
  const { heading, message, percent } = shown;
  render(
    html`<div class="boot-emblem" aria-hidden="true"><i></i><i></i><i></i></div>
      <h2 id="virizaMegaLoadingTitle">${heading}</h2>
      <div
        class="dv-bar"
        role="progressbar"
        aria-label="Game loading progress"
        aria-valuemin="0"
        aria-valuemax="100"
        aria-valuenow=${percent}
      >
        <i id="virizaMegaLoadingBar" style=${styleMap({ width: `${percent}%` })}></i>
      </div>
      <p id="virizaMegaLoadingStatus" role="status">${message}</p>`,
    dialog,
  );
}

publish("VirizaLoadingScreen", {
  show(message = "Preparing ships, sectors, and flight systems...", heading = "Loading Kalvion") {
    Object.assign(shown, { heading, message, percent: START_PERCENT });
    isLoading = true;
    showIfLoading();
  },
  update(percent, message) {
    shown.percent = Math.min(100, Math.max(0, Math.round(Number(percent) || 0)));
    if (message) shown.message = message;
    draw();
  },
  hide() {
    isLoading = false;
    dialog?.close();
  },
});
