/** The ending after the last sector: six lines of dialogue over the carrier's flight home, followed by a final card. */
import { html, render } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { showDialog } from "../../core/browser/dialogs";
import { inputDevice } from "../../core/browser/input-device";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { ENDING, ENDING_CARD } from "../../core/tables";
import { portrait, SPEAKERS } from "../../core/tables/speakers";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { flashScreen } from "../../engine/effects/screen-flash";
import { prepareArrivalSky, removeArrivalSky, showArrivalSky } from "../../engine/scene/arrival-sky";

/** The final card ignores clicks for this time, because the player may still be skipping lines. */
const IGNORE_CLICKS_MS = 700;
/** A line fades out before the next one appears. */
const FADE_MS = 180;
/** From this line on, the Vireon is through the gate. The first line is 0. */
const ARRIVAL_LINE = 4;
const NEXT_KEYS = ["Space", "Enter", "NumpadEnter", "ArrowRight"];

let dialog: HTMLDialogElement | undefined;
/** The current line, or `ENDING.length` for the final card. */
let step = 0;
/** The line on screen. While it fades out, `step` is already the next one. */
let shownLine = 0;
let timer = 0;
let finalCardShownAt = 0;

const isFinal = () => step >= ENDING.length;

/** Clears the screen for the ending: only the scene stays. */
export function prepareEnding(): void {
  document.documentElement.classList.add("dv-ending");
  prepareArrivalSky();
}

export function playEnding(): void {
  prepareEnding();
  dialog ??= build();
  shownLine = -1;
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
  // Escape and a phone's back button skip the lines. Only after that they close the dialog.
  element.addEventListener("cancel", (event) => {
    if (isFinal()) return;
    event.preventDefault();
    goTo(ENDING.length);
  });
  element.addEventListener("close", () => {
    clearTimeout(timer);
    document.documentElement.classList.remove("dv-ending");
    removeArrivalSky();
    // Back on the deck, for the next time.
    stage.player.position.set(0, 0.08, 0);
    stage.player.rotation.set(0, 0, 0);
  });
  return element;
}

const nextLine = () => goTo(step + 1);

function goTo(next: number): void {
  clearTimeout(timer);
  step = next;
  draw();
  if (isFinal()) {
    finalCardShownAt = performance.now();
    dialog?.querySelector<HTMLElement>(".en-go")?.focus();
  } else {
    timer = window.setTimeout(showLine, FADE_MS);
  }
}

function showLine(): void {
  shownLine = step;
  draw();
  playUiSound("radio");
  timer = window.setTimeout(nextLine, 3200 + 30 * (ENDING[step]?.[1].length ?? 0) - FADE_MS);
}

/** The light of the gate. Behind it, the pilot's ship flies ahead of the carrier, close to the camera. */
function jump(): void {
  flashScreen("dvGateFlash", "radial-gradient(circle at 50% 35%, #eafcff, #49e2ff 45%, #0b3a5c)", 0.9, 1600);
  const { player, camera } = stage;
  if (camera.aspect < 1) player.position.set(0.8, 6.2, 18);
  else player.position.set(-0.8, 6.2, 27);
  player.rotation.set(0.1, 2.5, 0.5, "YXZ");
}

const CONTINUE_HINTS = { keys: "Press Space to go on", touch: "Tap to go on", pad: "Press A to go on" };

function draw(): void {
  if (!dialog) return;
  dialog.classList.toggle("final", isFinal());
  const isThere = step >= ARRIVAL_LINE;
  if (isThere && !dialog.classList.contains("arrived")) jump();
  dialog.classList.toggle("arrived", isThere);
  showArrivalSky(isThere);
  render(isFinal() ? finalCard() : currentLine(), dialog);
}

function currentLine() {
  const [who, text] = ENDING[Math.max(0, shownLine)] ?? ["S", ""];
  const { name, color, glitch } = SPEAKERS[who];
  return html`<button type="button" class=${classMap({ "en-line": true, on: shownLine === step, glitch: Boolean(glitch) })} autofocus @click=${nextLine}>
      <span style=${styleMap({ color })}>${portrait(who)} <b>${name}</b></span>
      <span class="en-text" role="status">${text}</span>
      <small>${CONTINUE_HINTS[inputDevice()]}</small>
    </button>
    <button type="button" class="dv-btn en-skip" @click=${() => goTo(ENDING.length)}>Skip</button>`;
}

function finalCard() {
  const close = () => {
    if (performance.now() - finalCardShownAt < IGNORE_CLICKS_MS) return false;
    dialog?.close();
    return true;
  };
  const startEndless = () => close() && services.virizaEndless?.launch();
  // Space has skipped the lines, so one press too many must not start a run.
  const ignoreSpace = (event: KeyboardEvent) => event.code === "Space" && event.preventDefault();
  return html`<div class="en-final">
    <p class="dv-kicker">${ENDING_CARD.kicker}</p>
    <h2>${ENDING_CARD.title}</h2>
    <p>${ENDING_CARD.text}</p>
    <button type="button" class="dv-btn primary big en-go" @click=${startEndless} @keydown=${ignoreSpace} @keyup=${ignoreSpace}>${ENDING_CARD.start}</button>
    <button type="button" class="dv-btn big en-close" @click=${close}>Back to menu</button>
  </div>`;
}
