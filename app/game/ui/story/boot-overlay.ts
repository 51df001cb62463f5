/**
 * Drives the overlay that covers the page from the first paint on: it tells what is still missing, and opens when the
 * whole scene has been drawn a few times. Its markup and look stand in the page itself, which shows them at once.
 */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit, on } from "../../core/moments";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { coverWhileLoading, loadingMessage } from "./loading-screen";

/** The overlay stands at least and at most so many ms from the moment that the game is there. */
const MIN_MS = 900;
const MAX_MS = 20_000;
const READY_FRAMES = 4;
const TIP_MS = 3200;
/** Time to see the full bar, then to fade; in ms. */
const FULL_MS = 180;
const FADE_MS = 800;

declare module "../../core/services" {
  interface Services {
    virizaBootScreen: {
      /** Opens at once, whatever is missing. */
      finish(): void;
      /** Whether the overlay still covers the page. */
      visible(): boolean;
    };
  }
}

/** What must be there, in the order in which it is told. */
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
  // One portal has no co-op.
  const isAlone = (window as { __virizaPortal?: string }).__virizaPortal === "crazygames";
  return isAlone ? all.filter((tip) => !/co-op|teammate/i.test(tip)) : all;
}

interface Overlay {
  startedAt: number;
  tips: string[];
  /** Frames in a row in which nothing was missing. */
  readyFrames: number;
}

/** None where the page has no overlay, and none any more once it opens. */
let overlay: Overlay | null = null;

on("ready", () => {
  if (!document.getElementById("dvBoot")) return;
  overlay = { startedAt: clock.now(), tips: tips(), readyFrames: 0 };
  const done = () => {
    areFontsReady = true;
  };
  document.fonts.ready.then(done, done);
});

on("frame", (now) => {
  if (!overlay) return;
  const missing = CHECKS.findIndex(([, passes]) => !passes());
  const passed = missing < 0 ? CHECKS.length : missing;
  overlay.readyFrames = missing < 0 ? overlay.readyFrames + 1 : 0;
  const elapsed = now - overlay.startedAt;
  write("dvBootTip", overlay.tips[Math.floor(elapsed / TIP_MS) % overlay.tips.length]);
  // The deck waits for its pilot, who may take a while.
  const isMenuNext = missing === CHECKS.length - 1;
  write("dvBootStatus", (isMenuNext && loadingMessage()) || CHECKS[missing]?.[0]);
  fillBar(Math.max(4, Math.round((92 * passed) / CHECKS.length)));
  if ((overlay.readyFrames >= READY_FRAMES && elapsed >= MIN_MS) || elapsed >= MAX_MS) finish();
});

function write(id: string, text: string | undefined): void {
  const line = document.getElementById(id);
  if (line && text && line.textContent !== text) line.textContent = text;
}

function fillBar(percent: number): void {
  const bar = document.getElementById("dvBootBar");
  if (bar) bar.style.width = `${percent}%`;
}

function finish(): void {
  if (!overlay) return;
  overlay = null;
  fillBar(100);
  write("dvBootStatus", "Ready");
  setTimeout(() => endBoot(), FULL_MS);
}

/** Uncovers the page: everything is there and has been drawn. What waits for the player's eyes follows this. */
export function endBoot(): void {
  const root = document.getElementById("dvBoot");
  root?.classList.add("done");
  coverWhileLoading();
  setTimeout(() => root?.remove(), FADE_MS);
  emit("bootEnded");
}

publish("virizaBootScreen", { finish, visible: () => overlay !== null });

exposeToConsole({ endBoot });
