/** Shows banners: large messages in the upper part of the screen, one at a time. They pause while the HUD is hidden. */
import { html, render } from "lit-html";
import { isBreakingUp } from "../../combat/ships/breakup";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isCombatActive, isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { shipOnScreen } from "../../engine/effects/ship-fade";
import { type Banner, BannerQueue, type BannerSubject } from "./banner-queue";
import { boxInWindow } from "./cockpit-layout";

declare module "../../core/operations" {
  interface Operations {
    /** Shows a banner, now or after more important ones. */
    showBanner(banner: Banner): void;
    /** Ends a banner early. */
    endBanner(id: string): void;
    /** What the visible banner is about, or null. Less important messages wait for it. */
    bannerSubject(): BannerSubject | null;
    /** True while only banners about danger and bosses may appear, for example during the tutorial. */
    isStageReserved(): boolean;
    /** Shows a banner about a boss. */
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

/** While the lost ship breaks up, the visible banner stays and no other one appears: its advice would come too late. */
const mayShow = (banner: Banner) => (isBreakingUp() ? banner === shown : isUrgent(banner) || !ops.isStageReserved());
const isUrgent = ({ about }: Banner) => about === "danger" || about === "boss";

on("frame", (_now, frameScale) => {
  if (isPlaying() || isBreakingUp()) queue.advance(frameScale * SIMULATION_STEP_MS, mayShow);
  else if (!run.gameRunning) queue.clear();
  else return;
  draw();
  if (shown) updateTransparency();
});

// Also when a run is restarted without ending first. Banners about the new run are added later.
on("runStarting", () => queue.clear());

/** The banner's lower edge, from 0 (top of the window) to 1. */
let bottom = 0;
let isOverShip = false;

/** Makes the banner more transparent while it covers the ship. In countdowns nothing can hit the ship. */
function updateTransparency(): void {
  const isOver = isCombatActive() && shipOnScreen.y < bottom;
  if (isOver === isOverShip) return;
  isOverShip = isOver;
  host?.classList.toggle("over-ship", isOver);
}

function draw(): void {
  const banner = queue.current;
  if (banner === shown) return;
  shown = banner;
  host ??= createHost();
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

function createHost(): HTMLElement {
  const element = document.createElement("div");
  element.className = "stage-banner";
  document.querySelector('#virizaV40Hud [data-place="stage"]')?.append(element);
  // Reading the size in each frame would force a layout.
  new ResizeObserver(() => {
    bottom = boxInWindow(element).bottom / window.innerHeight;
  }).observe(element);
  return element;
}
