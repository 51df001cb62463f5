/**
 * Notices: short lines at the right edge, gone after a moment. They answer the pilot's own act first, then tell of
 * gains. Over menus they stand at the bottom.
 */
import { html, render } from "lit-html";
import { page } from "../../core/browser/page-elements";
import { define } from "../../core/operations";
import { cockpitLayout } from "./places";

interface NoticeStyle {
  /** The notice's id on the page, for those that are known by one. */
  id?: string;
  /** Milliseconds that it shows. */
  ms?: number;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * Shows a notice. Kinds: "" answers the pilot, "error" refuses; "gain" (gold), "level", "goal", "achievement" and
     * "perk" tell of gains and let answers go first. What a notice still says is said again by its count.
     */
    showMegaToast(text: string, kind?: string, style?: NoticeStyle): void;
    /** Takes back the notices of this id, shown or waiting: what they say is no longer true. */
    endNotices(id: string): void;
  }
}

interface Notice {
  text: string;
  kind: string;
  id: string;
  ms: number;
  count: number;
  element?: HTMLElement;
  timer?: number;
  fading?: Animation;
}

const GAINS = new Set(["gain", "level", "goal", "achievement", "perk"]);
const SHOWN_MS = 2700;
/** It fades for so many ms, and is gone a moment before its line is free. */
const FADE_MS = 470;
const GONE_MS = 100;

let notices: Notice[] = [];

/** More lines at once would cover the fight; what has no place among them waits. */
const mostLines = () => (cockpitLayout() === "wide" ? 3 : 1);

const linesOf = ({ text }: Notice) => text.split("\n").length;
const shownLines = () => notices.reduce((sum, notice) => sum + (notice.element ? linesOf(notice) : 0), 0);

define("showMegaToast", (text, kind = "", { id = "", ms = SHOWN_MS } = {}) => {
  const same = notices.find((notice) => notice.text === text);
  if (same) {
    same.count++;
    if (same.element) draw(same);
    return;
  }
  const notice = { text, kind, id, ms, count: 1 };
  const isAnswer = !GAINS.has(kind);
  const firstGain = isAnswer ? notices.findIndex((other) => !other.element && GAINS.has(other.kind)) : -1;
  notices.splice(firstGain < 0 ? notices.length : firstGain, 0, notice);
  if (isAnswer) makeRoom();
  showNext();
});

define("endNotices", (id) => {
  for (const notice of notices) if (notice.id === id) take(notice);
  notices = notices.filter((notice) => notice.id !== id);
  showNext();
});

function take(notice: Notice): void {
  clearTimeout(notice.timer);
  notice.element?.remove();
  notice.element = undefined;
}

/** Where all places are taken, the newest gain steps back and is told later. */
function makeRoom(): void {
  const gain = notices.findLast(({ element, kind }) => element && GAINS.has(kind));
  if (!gain || shownLines() < mostLines()) return;
  take(gain);
  notices = [...notices.filter((notice) => notice !== gain), gain];
}

function showNext(): void {
  for (const notice of notices) {
    if (notice.element) continue;
    const lines = shownLines();
    if (lines > 0 && lines + linesOf(notice) > mostLines()) return;
    draw(notice);
  }
}

/** Shows a notice, or shows it afresh with its new count. */
function draw(notice: Notice): void {
  const { text, kind, id, count, ms } = notice;
  if (!notice.element) {
    notice.element = document.createElement("p");
    notice.element.className = `viriza-mega-toast ${kind}`.trim();
    notice.element.id = id;
    // Said once: the status line may have spoken it already.
    notice.element.ariaHidden = String(page.statusDisplay?.textContent === text);
    document.getElementById("virizaMegaToastWrap")?.append(notice.element);
  }
  render(html`${text}${count > 1 ? html` <b>×${count}</b>` : ""}`, notice.element);
  clearTimeout(notice.timer);
  notice.fading?.cancel();
  notice.fading = notice.element.animate(
    { opacity: 0 },
    { delay: ms - GONE_MS - FADE_MS, duration: FADE_MS, fill: "forwards" },
  );
  notice.timer = window.setTimeout(() => {
    notice.element?.remove();
    notices = notices.filter((other) => other !== notice);
    showNext();
  }, ms);
}
