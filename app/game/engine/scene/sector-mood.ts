/**
 * A colour overlay during runs, in the colours of the sector's sky. Two elements alternate to crossfade between
 * sectors.
 */
import { cssColour } from "../../core/browser/css-colour";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { skyNumber, skyPalette } from "./sky-palettes.data";

declare module "../../core/services" {
  interface Services {
    virizaSectorMood: {
      /** Fades to the mood of a sector, counted from 0. */
      set(sectorIndex: number): void;
      /** The current mood, 0 to 7; -1 before the first. */
      current(): number;
    };
  }
}

let current = -1;
let front = 0;
let overlays: HTMLElement[] = [];

on("ready", () => {
  const layers = ["virizaMood0", "virizaMood1", "virizaVignette"].map((id) => {
    const layer = document.createElement("div");
    layer.id = id;
    return layer;
  });
  overlays = layers.slice(0, 2);
  for (const overlay of overlays) overlay.className = "viriza-mood";
  document.body.append(...layers);
  setMood(run.levelIndex);
});
on("sectorShown", () => setMood(run.levelIndex));

function setMood(sectorIndex: number): void {
  const mood = skyNumber(sectorIndex);
  const [shown, next] = [overlays[front], overlays[1 - front]];
  if (mood === current || !shown || !next) return;
  current = mood;
  const { nebulaA, nebulaB } = skyPalette(mood);
  next.style.background =
    `radial-gradient(ellipse 120% 70% at 50% -10%, ${cssColour(nebulaA, 0.55)}, transparent 62%), ` +
    `radial-gradient(ellipse 60% 50% at 85% 105%, ${cssColour(nebulaB, 0.28)}, transparent 70%)`;
  next.classList.add("on");
  shown.classList.remove("on");
  front = 1 - front;
}

/** Adds a class for the style sheets while a run is on the screen. */
let isActive = false;
on("frame", () => {
  const shouldBeActive = run.gameRunning && !run.menuPauseActive;
  if (shouldBeActive === isActive) return;
  isActive = shouldBeActive;
  document.documentElement.classList.toggle("viriza-run-active", isActive);
});

publish("virizaSectorMood", { set: setMood, current: () => current });
