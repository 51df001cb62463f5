/** Loads and decodes sound files. The download waits until the game itself has loaded. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { fetchAsset } from "../scene/asset-files";

const sounds = new Map<string, Promise<AudioBuffer>>();

/** Loads and decodes a sound file once. After a failure, the next call tries again. */
export function loadAudioBuffer(path: string, context: BaseAudioContext): Promise<AudioBuffer> {
  let sound = sounds.get(path);
  if (!sound) {
    sound = fetchAsset(path).then((bytes) => context.decodeAudioData(bytes));
    sounds.set(path, sound);
    sound.catch(() => sounds.delete(path));
  }
  return sound;
}

const AFTER_BOOT_MS = 1500;
/** The sounds load after this time even if the boot screen never closes. */
const BOOT_TIMEOUT_MS = 30_000;

/** Loads the sound files after the boot screen has closed, on the first input or after a short delay. */
export function scheduleGameAudioAssets(): void {
  const afterBoot = bootOverlayGone().then(() => Promise.race([firstInput(), wait(AFTER_BOOT_MS)]));
  Promise.race([afterBoot, wait(BOOT_TIMEOUT_MS)]).then(() => loadGameAudioAssets());
}

/** Asks every module with sound files to load them. */
function loadGameAudioAssets(): void {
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

/** Resolves when the boot screen has closed. */
function bootOverlayGone(): Promise<void> {
  const overlay = document.getElementById("dvBoot");
  const page = overlay?.parentNode;
  const isGone = () => !overlay?.isConnected || overlay.classList.contains("done");
  if (!overlay || !page || isGone()) return Promise.resolve();
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (!isGone()) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(overlay, { attributeFilter: ["class"] });
    observer.observe(page, { childList: true });
  });
}

exposeToConsole({ scheduleGameAudioAssets, loadGameAudioAssets });
