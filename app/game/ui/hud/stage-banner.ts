/** The stage: the one place where banners speak, in one look. Its time stands still while it cannot be seen. */
import { html, render } from "lit-html";
import { isBreakingUp } from "../../combat/ships/breakup";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { shipInWindow } from "../../engine/effects/clear-view";
import { type Banner, BannerQueue, type BannerSubject, rankOf } from "./banner-queue";
import { boxInWindow } from "./places";

declare module "../../core/operations" {
  interface Operations {
    /** Lets a banner speak on the stage, at once or when those that weigh more are done. */
    showBanner(banner: Banner): void;
    /** Takes a banner back before its time. */
    endBanner(id: string): void;
    /** What the stage tells of at present; null while it is silent. Whoever whispers waits for it. */
    bannerSubject(): BannerSubject | null;
    /** Whether all but danger and the boss have to wait: while the coach has a card up, or a boss breaks apart. */
    isStageReserved(): boolean;
    /** Shows what a boss does: a title over a line of text. */
    showBossBanner(title: string, subtitle?: string, style?: Partial<Banner>): void;
  }
}

const queue = new BannerQueue();
let host: HTMLElement | null = null;
let shown: Banner | null = null;

define("showBanner", (banner) => {
  queue.add(banner);
  draw();
});

define("endBanner", (id) => {
  queue.end(id);
  draw();
});

define("bannerSubject", () => queue.current?.about ?? null);

define("isStageReserved", () => ops.isCoachSpeaking());

define("showBossBanner", (title, subtitle = "", style = {}) => {
  ops.showBanner({
    id: "virizaBossPhaseBanner",
    about: "boss",
    title,
    text: subtitle,
    color: "var(--danger)",
    ...style,
  });
});

/** Over a ship that breaks apart only its end is told: what the run still had to say has nobody to help. */
const mayBeHeard = (banner: Banner) =>
  isBreakingUp() ? banner === shown : rankOf(banner) <= 1 || !ops.isStageReserved();

on("frame", (_now, frameScale) => {
  if (isPlaying() || isBreakingUp()) queue.pass(frameScale * SIMULATION_STEP_MS, mayBeHeard);
  // A new run has nothing to hear of the last one.
  else if (!run.gameRunning) queue.clear();
  else return;
  draw();
  if (shown) giveWay();
});

/** One that starts while another is going, too; what its start has to say is said after this. */
on("runStarting", () => queue.clear());

/** Where the banner ends, as a share of the window's height. */
let bottom = 0;
let isOverShip = false;

function giveWay(): void {
  const isOver = shipInWindow.y < bottom;
  if (isOver === isOverShip) return;
  isOverShip = isOver;
  host?.classList.toggle("over-ship", isOver);
}

function draw(): void {
  const banner = queue.current;
  if (banner === shown) return;
  shown = banner;
  host ??= openHost();
  host.classList.toggle("visible", banner !== null);
  if (!banner) return;
  const { id, about, color, kicker, title, text, foot } = banner;
  host.id = id;
  host.dataset.about = about;
  host.style.setProperty("--tone", color ?? "var(--accent)");
  render(
    html`${kicker ? html`<span class="banner-kicker">${kicker}</span>` : ""}
      <b class="banner-title">${title}</b>
      ${text ? html`<span class="banner-text">${text}</span>` : ""} ${foot}`,
    host,
  );
}

function openHost(): HTMLElement {
  const element = document.createElement("div");
  element.className = "stage-banner";
  document.querySelector('#virizaV40Hud [data-place="stage"]')?.append(element);
  // Measured in a fight it would cost a whole layout.
  new ResizeObserver(() => {
    bottom = boxInWindow(element).bottom / window.innerHeight;
  }).observe(element);
  return element;
}
