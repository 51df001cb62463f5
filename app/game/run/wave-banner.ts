/** The banner that counts down to the next wave or sector. It follows the break's end, pauses included. */
import { html, render } from "lit-html";
import { clock } from "../core/clock";
import { after, ops } from "../core/operations";
import { setHudText } from "../core/page-elements";
import { run } from "../core/run";

export interface WaveBanner {
  kind: "wave" | "sector";
  /** The whole break, in ms. */
  total: number;
  kicker: string;
  title: string;
  /** What the seconds lead to. */
  next: string;
  note: string;
  isBossNext: boolean;
}

let banner: WaveBanner | null = null;
let lastSecond = -1;
let seconds: HTMLElement | null = null;
let bar: HTMLElement | null = null;

const element = () => document.getElementById("dvWaveBanner");

// It stands ready from the start, so that its first appearance is a movement too.
after("init", "wave-banner", () => {
  const host = document.createElement("div");
  host.id = "dvWaveBanner";
  host.setAttribute("role", "status");
  host.setAttribute("aria-live", "polite");
  document.body.append(host);
});

/** A copy of what the banner shows; null without one. */
export function bannerState(): { kind: WaveBanner["kind"]; total: number; lastSecond: number } | null {
  return banner && { kind: banner.kind, total: banner.total, lastSecond };
}

export function showWaveBanner(next: WaveBanner): void {
  banner = next;
  lastSecond = -1;
  const host = element();
  if (!host) return;
  render(
    html`<div class="wb-kicker">${next.kicker}</div>
      <div class="wb-title">${next.title}</div>
      <div class="wb-sub">${next.next} <b aria-hidden="true"></b></div>
      <div class="wb-bar"><i></i></div>
      <div class="wb-note">${next.note}</div>`,
    host,
  );
  seconds = host.querySelector("b");
  bar = host.querySelector("i");
  host.classList.toggle("sector", next.kind === "sector");
  host.classList.toggle("boss", next.isBossNext);
  host.classList.add("show");
}

export function hideWaveBanner(): void {
  if (!banner) return;
  banner = null;
  element()?.classList.remove("show");
}

after("frame", "wave-banner", () => {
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
    if (second <= 3) ops.playUiSound("select");
  }
  if (bar) bar.style.transform = `scaleX(${Math.min(1, left / total)})`;
}
