/**
 * Updates the loading screen at the start of the page, and removes it after the complete scene has been rendered a few
 * times. Its HTML and CSS are part of index.html, so that it is visible at once.
 */

import { hasPublicService } from "../../core/browser/service-address";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit, on } from "../../core/moments";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { loadingMessage, showIfLoading } from "./loading-screen";

/** How long it stays visible at least and at most, counted from the "ready" moment. */
const MIN_MS = 900;
const MAX_MS = 20_000;
const READY_FRAMES = 4;
const TIP_MS = 3200;
/** How long the full progress bar is visible before the fade. */
const FULL_BAR_MS = 180;
const FADE_MS = 800;

declare module "../../core/services" {
  interface Services {
    virizaBootScreen: {
      /** Removes the loading screen now, even if something isn't ready. */
      finish(): void;
      visible(): boolean;
    };
  }
}

/** The status shows the first of these that isn't ready. */
const CHECKS: readonly (readonly [string, () => boolean])[] = [
  ["Starting engines", () => Boolean(stage.renderer && stage.scene)],
  ["Building the carrier", () => services.virizaCarrierV2?.ready() ?? false],
  ["Loading ships", () => (services.virizaHdShips?.status().loaded.length ?? 1) > 0],
  ["Loading meteors", () => services.virizaHdVirizasV48?.().ready ?? true],
  ["Preparing the command deck", () => areFontsReady && loadingMessage() === "" && isMenuReady()],
];

let areFontsReady = false;

function isMenuReady(): boolean {
  const menu = document.getElementById("dvMenu");
  return menu !== null && (menu.classList.contains("dv-open") || run.gameRunning);
}

function tips(): string[] {
  const isTouch = matchMedia("(pointer: coarse)").matches;
  const all = [
    "Tip: a glowing ring on the deck shows where a meteor is about to land.",
    "Tip: destroyed meteors drop coins, fly over them once they land.",
    isTouch
      ? "Tip: tap DASH to dodge and ABILITY to fire your ship power."
      : "Tip: press 1 to fire your ship ability, Space to dash, P to pause.",
    "Tip: in online co-op, stay close to a downed teammate to revive them.",
    "Tip: use your fleet bonus with a teammate to trigger a TEAM COMBO.",
  ];
  // This portal's build has no co-op.
  const isSinglePlayer = globalThis.__virizaPortal === "crazygames" || !hasPublicService();
  return isSinglePlayer ? all.filter((tip) => !/co-op|teammate/i.test(tip)) : all;
}

interface Overlay {
  startedAt: number;
  tips: string[];
  /** Consecutive frames in which everything was ready. */
  readyFrames: number;
}

/** Null if the page has no loading screen, and after it has finished. */
let overlay: Overlay | null = null;

on("ready", () => {
  if (!document.getElementById("dvBoot")) return;
  overlay = { startedAt: clock.now(), tips: tips(), readyFrames: 0 };
  document.fonts.ready.finally(() => {
    areFontsReady = true;
  });
});

on("frame", (now) => {
  if (!overlay) return;
  const missing = CHECKS.findIndex(([, isReady]) => !isReady());
  const passed = missing < 0 ? CHECKS.length : missing;
  overlay.readyFrames = missing < 0 ? overlay.readyFrames + 1 : 0;
  const elapsed = now - overlay.startedAt;
  setText("dvBootTip", overlay.tips[Math.floor(elapsed / TIP_MS) % overlay.tips.length]);
  // The menu needs the pilot's data, which can take a while to load.
  const isMenuNext = missing === CHECKS.length - 1;
  setText("dvBootStatus", (isMenuNext && loadingMessage()) || CHECKS[missing]?.[0]);
  fillBar(Math.max(4, Math.round((92 * passed) / CHECKS.length)));
  if ((overlay.readyFrames >= READY_FRAMES && elapsed >= MIN_MS) || elapsed >= MAX_MS) finish();
});

function setText(id: string, text: string | undefined): void {
  const element = document.getElementById(id);
  if (element && text && element.textContent !== text) element.textContent = text;
}

function fillBar(percent: number): void {
  const bar = document.getElementById("dvBootBar");
  if (bar) bar.style.width = `${percent}%`;
}

function finish(): void {
  if (!overlay) return;
  overlay = null;
  fillBar(100);
  setText("dvBootStatus", "Ready");
  setTimeout(endBoot, FULL_BAR_MS);
}

/** Fades the loading screen out. */
function endBoot(): void {
  const root = document.getElementById("dvBoot");
  root?.classList.add("done");
  showIfLoading();
  setTimeout(() => root?.remove(), FADE_MS);
  emit("bootEnded");
}

publish("virizaBootScreen", { finish, visible: () => overlay !== null });

exposeToConsole({ endBoot });
