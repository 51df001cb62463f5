/**
 * The story radio in the cockpit, which shows one line at a time. It never pauses the game, and waits for more important
 * things: menus, the tutorial, hints, and banners about danger or a boss. The lines come from run-story.ts.
 */
import { html, render } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { topDialog } from "../../core/browser/dialogs";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isPlaying, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { isBetweenWaves, run } from "../../core/state/run";
import { storyPrefs } from "../../core/state/settings";
import type { StoryLine } from "../../core/tables";
import { portrait, SPEAKERS } from "../../core/tables/speakers";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";
import { type LineOptions, lineMs, type RadioItem, RadioQueue } from "./radio-queue";
import { isTutorialActive } from "./tutorial";

/** From this width in pixels, the window has space for the radio next to banners and perk offers. */
const WIDE = 1000;
/** The text is typed in steps of two letters. */
const LETTERS_PER_STEP = 2;
const TYPING_STEP_MS = 24;
const HISTORY_LENGTH = 40;

const queue = new RadioQueue();
const history: string[] = [];
/** The visible line and when it started, on the run's clock. */
let current: (RadioItem & { since: number }) | null = null;
let panel: HTMLElement | undefined;
/** Number of letters that are already visible. */
let typedLetters = 0;

/**
 * The time spent in combat since the page was opened, in ms. Queued lines don't expire during countdowns and checkpoints:
 * the line about a dead boss comes after the checkpoint that follows.
 */
let combatTime = 0;

on("runFrame", (_now, frameScale) => {
  combatTime += frameScale * SIMULATION_STEP_MS;
});

export function say(line: StoryLine | undefined, options: LineOptions = {}): void {
  if (storyPrefs.radio && line?.[1] && Object.hasOwn(SPEAKERS, line[0])) queue.add(line, options, combatTime);
}

/** Ends the current line and clears the queue. */
export function stopRadio(): void {
  queue.clear();
  endLine();
}

function endLine(): void {
  current = null;
  if (panel) panel.hidden = true;
}

/** Whether lines may be shown at all. The current line ends as soon as this is false. */
const isRadioAllowed = () =>
  storyPrefs.radio && isPlaying() && !topDialog() && !isTutorialActive() && ops.bannerSubject() !== "hint";

/**
 * Whether the radio is hidden for a while: during banners about danger or a boss, while a boss breaks apart, and during
 * perk offers on small screens.
 */
function isInterrupted(): boolean {
  const subject = ops.bannerSubject();
  if (subject === "danger" || subject === "boss" || clock.now() < (run.bossFarewellUntil ?? 0)) return true;
  return window.innerWidth < WIDE && Boolean(services.virizaPerks?.run.offer);
}

/**
 * On small screens a line only starts while there is no banner and no countdown. Together they would cover the falling
 * meteors.
 */
const canStartLine = () =>
  !isInterrupted() && (window.innerWidth >= WIDE || (ops.bannerSubject() === null && !isBetweenWaves()));

on("ready", () => {
  panel = document.createElement("div");
  panel.id = "dvRadio";
  panel.className = "cockpit-card";
  panel.role = "status";
  panel.hidden = true;
  ops.placeInCockpit("radio", panel);
});

/** On the run's clock. */
let lastFrameAt = 0;

on("frame", () => {
  const now = runNow();
  const elapsed = now - lastFrameAt;
  lastFrameAt = now;
  if (current) {
    // An interrupted line continues afterwards, if it is still true.
    const isWaiting = isInterrupted();
    const isOutdated = isWaiting && current.isTrue?.() === false;
    if (panel && panel.hidden !== isWaiting) panel.hidden = isWaiting;
    if (isWaiting) current.since += elapsed;
    if (isOutdated || now > current.since + lineMs(current.text) || !isRadioAllowed()) endLine();
    else typeText(now - current.since);
  } else if (isRadioAllowed() && canStartLine()) {
    const item = queue.next(combatTime, run.levelIndex + 1);
    if (item) startLine(item, now);
  }
});

function startLine(item: RadioItem, since: number): void {
  if (!panel) return;
  current = { ...item, since };
  const { name, role, color, glitch } = SPEAKERS[item.who];
  panel.classList.toggle("glitch", Boolean(glitch));
  render(
    html`<span class="rd-face">${portrait(item.who)}</span>
      <p class="rd-who" style=${styleMap({ color })}><b>${name}</b> <small>${role}</small> <i></i><i></i><i></i></p>
      <p class="rd-line" aria-hidden="true"><span></span><span></span></p>
      <p class="sr-only">${item.text}</p>`,
    panel,
  );
  panel.style.setProperty("--tone", color);
  panel.hidden = false;
  typedLetters = -1;
  typeText(prefersReducedMotion() ? Number.POSITIVE_INFINITY : 0);
  playUiSound("radio");
  history.push(`${item.who}: ${item.text}`);
  if (history.length > HISTORY_LENGTH) history.shift();
}

/** The rest of the text is there but invisible, so that the line breaks never change while it is typed. */
function typeText(elapsedMs: number): void {
  const text = current?.text ?? "";
  const letters = Math.min(text.length, LETTERS_PER_STEP * Math.floor(elapsedMs / TYPING_STEP_MS));
  if (letters <= typedLetters) return;
  typedLetters = letters;
  const [visible, invisible] = panel?.querySelectorAll(".rd-line span") ?? [];
  if (!visible || !invisible) return;
  visible.textContent = text.slice(0, letters);
  invisible.textContent = text.slice(letters);
}

on("settingsChanged", () => {
  if (!storyPrefs.radio) stopRadio();
});

export const isRadioBusy = () => current !== null;
export const radioHistory = () => [...history];
export const queuedLines = () => queue.items;
