/**
 * The banner that counts down to the next wave or sector. It reads the end of the break in every frame, because a menu
 * pause moves it.
 */
import { html } from "lit-html";
import { setHudText } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";

interface WaveBanner {
  kind: "wave" | "sector";
  /** Length of the break, in ms. */
  total: number;
  kicker: string;
  title: string;
  /** The text before the seconds, such as "Next sector in". */
  next: string;
  note: string;
  isBossNext: boolean;
}

const ID = "dvWaveBanner";

let banner: WaveBanner | null = null;
let lastSecond = -1;
let seconds: HTMLElement | undefined;
let bar: HTMLElement | undefined;

/** What the banner shows; null if there is none. */
export function bannerState(): { kind: WaveBanner["kind"]; total: number; lastSecond: number } | null {
  return banner && { kind: banner.kind, total: banner.total, lastSecond };
}

export function showWaveBanner(next: WaveBanner): void {
  banner = next;
  lastSecond = -1;
  seconds = document.createElement("b");
  seconds.ariaHidden = "true";
  bar = document.createElement("i");
  ops.showBanner({
    id: ID,
    about: "countdown",
    kicker: next.kicker,
    title: next.title,
    text: html`<span class=${next.isBossNext ? "warning" : ""}>${next.next} ${seconds}</span>`,
    foot: html`<span class="banner-bar ${next.isBossNext ? "warning" : ""}">${bar}</span> ${next.note}`,
    color: next.kind === "sector" ? "var(--gold)" : undefined,
    ms: Number.POSITIVE_INFINITY,
    isTrue: () => banner === next,
  });
}

export function hideWaveBanner(): void {
  banner = null;
  ops.endBanner(ID);
}

on("frame", () => {
  if (!banner) return;
  const end = banner.kind === "sector" ? run.levelPauseUntil : run.wavePauseUntil;
  if (!run.gameRunning || end === 0 || !Number.isFinite(end)) hideWaveBanner();
  else if (!run.menuPauseActive) drawCountdown(Math.max(0, end - clock.now()), banner.total);
});

function drawCountdown(left: number, total: number): void {
  const second = Math.max(1, Math.ceil(left / 1000));
  if (second !== lastSecond) {
    lastSecond = second;
    setHudText(seconds, String(second));
    seconds?.animate([{ transform: "scale(1.5)" }, { transform: "none" }], { duration: 400, easing: "ease-out" });
    if (second <= 3) playUiSound("select");
  }
  if (bar) bar.style.transform = `scaleX(${Math.min(1, left / total)})`;
}
