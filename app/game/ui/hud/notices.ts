/**
 * Notices: short toasts at the right edge of the screen, or at the bottom over menus. Replies to what the pilot just did
 * come before rewards.
 */
import { html, render } from "lit-html";
import { page } from "../../core/browser/page-elements";
import { publishHeight } from "../../core/browser/publish-height";
import { on } from "../../core/moments";
import { define } from "../../core/operations";
import { cockpitLayout } from "./cockpit-layout";

interface NoticeStyle {
  /** The element's id on the page, and the id for `endNotices`. */
  id?: string;
  /** How long it is visible. */
  ms?: number;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * Shows a notice. Kinds: "" and "error" reply to the pilot; "gain" (gold), "level", "goal", "achievement" and "perk"
     * are rewards, which wait for replies. If the same text is still visible or waiting, only its count goes up.
     */
    showMegaToast(text: string, kind?: string, style?: NoticeStyle): void;
    /** Removes the notices with this id, visible or waiting, because they are no longer true. */
    endNotices(id: string): void;
  }
}

interface Notice {
  text: string;
  kind: string;
  id: string;
  ms: number;
  count: number;
  /** Only while it is visible. */
  element?: HTMLElement;
  timer?: number;
  fade?: Animation;
}

const REWARDS = new Set(["gain", "level", "goal", "achievement", "perk"]);
const DEFAULT_MS = 2700;
const FADE_MS = 470;
/** The time between the end of the fade and the next notice. */
const GAP_MS = 100;

/** Visible and waiting notices, in the order in which they appear. */
let notices: Notice[] = [];

/** More lines would cover the fight. */
const maxLines = () => (cockpitLayout() === "wide" ? 3 : 1);

const linesOf = ({ text }: Notice) => text.split("\n").length;
const visibleLines = () => notices.reduce((sum, notice) => sum + (notice.element ? linesOf(notice) : 0), 0);

define("showMegaToast", (text, kind = "", { id = "", ms = DEFAULT_MS } = {}) => {
  const same = notices.find((notice) => notice.text === text);
  if (same) {
    same.count++;
    if (same.element) draw(same);
    return;
  }
  const notice = { text, kind, id, ms, count: 1 };
  const isReply = !REWARDS.has(kind);
  const firstReward = isReply ? notices.findIndex((other) => !other.element && REWARDS.has(other.kind)) : -1;
  notices.splice(firstReward < 0 ? notices.length : firstReward, 0, notice);
  if (isReply) makeRoom();
  showNext();
});

define("endNotices", (id) => {
  for (const notice of notices) if (notice.id === id) hide(notice);
  notices = notices.filter((notice) => notice.id !== id);
  showNext();
});

function hide(notice: Notice): void {
  clearTimeout(notice.timer);
  notice.element?.remove();
  notice.element = undefined;
}

/** If all lines are taken, hides the newest reward and moves it to the end of the queue. */
function makeRoom(): void {
  const reward = notices.findLast(({ element, kind }) => element && REWARDS.has(kind));
  if (!reward || visibleLines() < maxLines()) return;
  hide(reward);
  notices = [...notices.filter((notice) => notice !== reward), reward];
}

function showNext(): void {
  for (const notice of notices) {
    if (notice.element) continue;
    const lines = visibleLines();
    if (lines > 0 && lines + linesOf(notice) > maxLines()) return;
    draw(notice);
  }
}

/** Shows a notice, or updates its count and restarts its time. */
function draw(notice: Notice): void {
  const { text, kind, id, count, ms } = notice;
  if (!notice.element) {
    notice.element = document.createElement("p");
    notice.element.className = `viriza-mega-toast ${kind}`.trim();
    notice.element.id = id;
    // Screen readers may have read the same text from the status line.
    notice.element.ariaHidden = String(page.statusDisplay?.textContent === text);
    document.getElementById("virizaMegaToastWrap")?.append(notice.element);
  }
  render(html`${text}${count > 1 ? html` <b>×${count}</b>` : ""}`, notice.element);
  clearTimeout(notice.timer);
  notice.fade?.cancel();
  notice.fade = notice.element.animate(
    { opacity: 0 },
    { delay: ms - GAP_MS - FADE_MS, duration: FADE_MS, fill: "forwards" },
  );
  notice.timer = window.setTimeout(() => {
    notice.element?.remove();
    notices = notices.filter((other) => other !== notice);
    showNext();
  }, ms);
}

on("ready", () => {
  const element = (id: string) => document.getElementById(id) as HTMLElement;
  publishHeight(element("virizaMegaToastWrap"), "--notices-height", element("dvMenu"));
});
