/** Fetches and decodes the recorded sounds, once the player has seen the game. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { fetchAsset } from "../scene/asset-files";

const sounds = new Map<string, Promise<AudioBuffer>>();

/** A sound file, decoded once. One that failed is tried again at the next call. */
export function loadAudioBuffer(path: string, context: BaseAudioContext): Promise<AudioBuffer> {
  let sound = sounds.get(path);
  if (!sound) {
    sound = fetchAsset(path, "arraybuffer").then((bytes) => context.decodeAudioData(bytes));
    sounds.set(path, sound);
    sound.catch(() => sounds.delete(path));
  }
  return sound;
}

const AFTER_BOOT_MS = 1500;
/** A start-up that never ends does not keep the game silent. */
const PATIENCE_MS = 30_000;

/** Sees to it that the sound files are fetched, but not while the game itself still loads. */
export function scheduleGameAudioAssets(): void {
  const calm = bootOverlayGone().then(() => Promise.race([firstInput(), wait(AFTER_BOOT_MS)]));
  Promise.race([calm, wait(PATIENCE_MS)]).then(() => loadGameAudioAssets());
}

/** Fetches the sound files; rooms of sound add theirs. */
export function loadGameAudioAssets(): void {
  emit("soundsWanted");
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

function firstInput(): Promise<void> {
  return new Promise((resolve) => {
    for (const type of ["pointerdown", "keydown", "touchstart"]) {
      window.addEventListener(type, () => resolve(), { capture: true, passive: true, once: true });
    }
  });
}

/** Resolves when nothing covers the page any more. */
function bootOverlayGone(): Promise<void> {
  const overlay = document.getElementById("dvBoot");
  const page = overlay?.parentNode;
  const isGone = () => !overlay?.isConnected || overlay.classList.contains("done");
  if (!overlay || !page || isGone()) return Promise.resolve();
  return new Promise((resolve) => {
    const watcher = new MutationObserver(() => {
      if (!isGone()) return;
      watcher.disconnect();
      resolve();
    });
    watcher.observe(overlay, { attributeFilter: ["class"] });
    watcher.observe(page, { childList: true });
  });
}

exposeToConsole({ scheduleGameAudioAssets, loadGameAudioAssets });
