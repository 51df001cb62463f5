/**
 * What covers the game while a pilot is being loaded, and says what is going on. At the page's start the boot overlay
 * says it in its place: the player sees one screen.
 */
import { html, render } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { showDialog } from "../../core/browser/dialogs";
import { publish } from "../../core/services";

declare module "../../core/services" {
  interface Services {
    /** Whoever shows it hides it, also when the loading has failed. */
    VirizaLoadingScreen: {
      show(message?: string, heading?: string): void;
      /** Percent, and a new message if there is one. */
      update(percent: number, message?: string): void;
      hide(): void;
    };
  }
}

/** A beginning that can be seen. */
const FIRST_PERCENT = 12;

const shown = { heading: "", message: "", percent: 0 };
let isLoading = false;
let dialog: HTMLDialogElement | undefined;

/** What is being loaded, in words; empty when nothing is. */
export function loadingMessage(): string {
  return isLoading ? shown.message : "";
}

function makeDialog(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "virizaMegaLoading";
  element.setAttribute("aria-labelledby", "virizaMegaLoadingTitle");
  element.setAttribute("aria-describedby", "virizaMegaLoadingStatus");
  element.addEventListener("cancel", (event) => event.preventDefault());
  return element;
}

/** Covers the page while something is loading. */
export function coverWhileLoading(): void {
  if (!isLoading || document.querySelector("#dvBoot:not(.done)")) return;
  dialog ??= makeDialog();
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
    Object.assign(shown, { heading, message, percent: FIRST_PERCENT });
    isLoading = true;
    coverWhileLoading();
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
