/**
 * The radio: one voice at a time, in the cockpit. It never stops the game, and waits for whoever has more to say: menus,
 * the coach, hints, and banners of a danger or a boss. What is said, `run-story` decides.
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
import { isBreak, run } from "../../core/state/run";
import { storyPrefs } from "../../core/state/settings";
import type { StoryLine } from "../../core/tables";
import { portrait, SPEAKERS } from "../../core/tables/speakers";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";
import { type LineOptions, lineMs, type RadioItem, RadioQueue } from "./radio-queue";
import { isCoaching } from "./training-coach";

/** What a window of this width shows at once. */
const WIDE = 1000;
/** Letters that appear in so many ms. */
const LETTERS = 2;
const TYPING_MS = 24;
const HISTORY = 40;

const queue = new RadioQueue();
const history: string[] = [];
/** The line that is on, and since when. */
let current: (RadioItem & { since: number }) | null = null;
let panel: HTMLElement | undefined;
let written = 0;

/**
 * Milliseconds of fight since the page was opened. What waits to be said grows no older in breaks and at checkpoints: a
 * boss's fall ends the sector, and the word on it comes after the pilot has chosen a reward.
 */
let fought = 0;

on("runFrame", (_now, frameScale) => {
  fought += frameScale * SIMULATION_STEP_MS;
});

export function say(line: StoryLine | undefined, options: LineOptions = {}): void {
  if (storyPrefs.radio && line?.[1] && Object.hasOwn(SPEAKERS, line[0])) queue.add(line, options, fought);
}

/** Nothing more is said, and what waits is forgotten. */
export function silence(): void {
  queue.clear();
  endLine();
}

function endLine(): void {
  current = null;
  if (panel) panel.hidden = true;
}

const mayBeHeard = () =>
  storyPrefs.radio && isPlaying() && !topDialog() && !isCoaching() && ops.bannerSubject() !== "hint";

/** A danger and a boss have the pilot's ear, and while a boss breaks apart nobody talks. On phones perk cards need the room. */
function isOutspoken(): boolean {
  const subject = ops.bannerSubject();
  if (subject === "danger" || subject === "boss" || clock.now() < (run.bossFarewellUntil ?? 0)) return true;
  return window.innerWidth < WIDE && Boolean(services.virizaPerks?.run.offer);
}

/**
 * On a small screen the radio and a banner would lie over all that falls: there a line begins while nobody else speaks,
 * and is then read to its end.
 */
const mayBegin = () => !isOutspoken() && (window.innerWidth >= WIDE || (ops.bannerSubject() === null && !isBreak()));

on("ready", () => {
  panel = document.createElement("div");
  panel.id = "dvRadio";
  panel.className = "cockpit-card";
  panel.role = "status";
  panel.hidden = true;
  ops.placeInCockpit("radio", panel);
});

/** When the last frame was, on the run's clock. */
let lastFrame = 0;

on("frame", () => {
  const now = runNow();
  const passed = now - lastFrame;
  lastFrame = now;
  if (current) {
    // Whoever is cut short goes on afterwards, if it still fits.
    const isWaiting = isOutspoken();
    const isStale = isWaiting && current.isTrue?.() === false;
    if (panel && panel.hidden !== isWaiting) panel.hidden = isWaiting;
    if (isWaiting) current.since += passed;
    if (isStale || now > current.since + lineMs(current.text) || !mayBeHeard()) endLine();
    else write(now - current.since);
  } else if (mayBeHeard() && mayBegin()) {
    const item = queue.next(fought, run.levelIndex + 1);
    if (item) begin(item, now);
  }
});

function begin(item: RadioItem, since: number): void {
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
  written = -1;
  write(prefersReducedMotion() ? Number.POSITIVE_INFINITY : 0);
  playUiSound("radio");
  history.push(`${item.who}: ${item.text}`);
  if (history.length > HISTORY) history.shift();
}

/** The letters to come have their room already: a line that is being written never jumps. */
function write(ms: number): void {
  const text = current?.text ?? "";
  const letters = Math.min(text.length, LETTERS * Math.floor(ms / TYPING_MS));
  if (letters <= written) return;
  written = letters;
  const [seen, rest] = panel?.querySelectorAll(".rd-line span") ?? [];
  if (!seen || !rest) return;
  seen.textContent = text.slice(0, letters);
  rest.textContent = text.slice(letters);
}

on("settingsChanged", () => {
  if (!storyPrefs.radio) silence();
});

export const isOn = () => current !== null;
export const lastSaid = () => [...history];
export const waitingLines = () => queue.items;
