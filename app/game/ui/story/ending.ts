/** The ending: six voices after the last sector, one after another, and what has become of the colonists. */
import { html, render } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { showDialog } from "../../core/browser/dialogs";
import { inputDevice } from "../../core/browser/input-device";
import { services } from "../../core/services";
import { ENDING, ENDING_CARD } from "../../core/tables";
import { portrait, SPEAKERS } from "../../core/tables/speakers";
import { playUiSound } from "../../engine/audio/interface-sounds";

/** Whoever presses on through the last lines picks nothing yet, for so many ms. */
const STILL_READING_MS = 700;
/** The old line fades for so many ms before the next one comes. */
const FADE_MS = 180;
/** From this line on, counted from 0, the Vireon is through the gate. */
const ARRIVAL = 4;
const NEXT_KEYS = ["Space", "Enter", "NumpadEnter", "ArrowRight"];

let dialog: HTMLDialogElement | undefined;
/** The line whose turn it is, from 0; after the last one comes the final card. */
let step = 0;
/** The line that is seen; it fades before the next one takes its place. */
let seen = 0;
let timer = 0;
let finalSince = 0;

const isFinal = () => step >= ENDING.length;

export function playEnding(): void {
  dialog ??= build();
  seen = -1;
  goTo(0);
  showDialog(dialog);
  services.virizaCrazySdkHappy?.();
}

function build(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "dvEnding";
  element.setAttribute("aria-label", ENDING_CARD.kicker);
  element.addEventListener("keydown", (event) => {
    if (isFinal() || !NEXT_KEYS.includes(event.code)) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) nextLine();
  });
  // Escape, and a phone's way back, lead past the lines first.
  element.addEventListener("cancel", (event) => {
    if (isFinal()) return;
    event.preventDefault();
    goTo(ENDING.length);
  });
  element.addEventListener("close", () => clearTimeout(timer));
  return element;
}

const nextLine = () => goTo(step + 1);

function goTo(next: number): void {
  clearTimeout(timer);
  step = next;
  draw();
  if (isFinal()) {
    finalSince = performance.now();
    dialog?.querySelector<HTMLElement>(".en-go")?.focus();
  } else {
    timer = window.setTimeout(speakLine, FADE_MS);
  }
}

function speakLine(): void {
  seen = step;
  draw();
  playUiSound("radio");
  timer = window.setTimeout(nextLine, 3200 + 30 * (ENDING[step]?.[1].length ?? 0) - FADE_MS);
}

const WAYS_ON = { keys: "Press Space to go on", touch: "Tap to go on", pad: "Press A to go on" };

function draw(): void {
  if (!dialog) return;
  dialog.classList.toggle("final", isFinal());
  dialog.classList.toggle("arrived", step >= ARRIVAL);
  render(isFinal() ? finalCard() : currentLine(), dialog);
}

function currentLine() {
  const [who, text] = ENDING[Math.max(0, seen)] ?? ["S", ""];
  const { name, color, glitch } = SPEAKERS[who];
  return html`<button type="button" class=${classMap({ "en-line": true, on: seen === step, glitch: Boolean(glitch) })} autofocus @click=${nextLine}>
      <span style=${styleMap({ color })}>${portrait(who)} <b>${name}</b></span>
      <span class="en-text" role="status">${text}</span>
      <small>${WAYS_ON[inputDevice()]}</small>
    </button>
    <button type="button" class="dv-btn en-skip" @click=${() => goTo(ENDING.length)}>Skip</button>`;
}

function finalCard() {
  const close = () => {
    if (performance.now() - finalSince < STILL_READING_MS) return false;
    dialog?.close();
    return true;
  };
  const watchOn = () => close() && services.virizaEndless?.launch();
  return html`<div class="en-final">
    <p class="dv-kicker">${ENDING_CARD.kicker}</p>
    <h2>${ENDING_CARD.title}</h2>
    <p>${ENDING_CARD.text}</p>
    <button type="button" class="dv-btn primary big en-go" @click=${watchOn}>${ENDING_CARD.start}</button>
    <button type="button" class="dv-btn big en-close" @click=${close}>Back to menu</button>
  </div>`;
}
