/** The page's one audio context: opened at start-up, woken by whatever the player does, and tried again at a run's start. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { ensureAudioRouting } from "./buses";
import { scheduleGameAudioAssets } from "./sound-files";

/** The context while it can be heard: it runs, and the pilot has not muted the game. */
export function audibleContext(): AudioContext | null {
  const context = stage.audioContext;
  return context?.state === "running" && !progress.muted ? context : null;
}

/** Opens the audio context when there is none. Without one the game is silent, and otherwise the same. */
export function openAudio(): void {
  if (stage.audioContext || typeof AudioContext === "undefined") return;
  try {
    // A larger buffer keeps sound whole on slow phones.
    stage.audioContext = new AudioContext(runtimeProfile.isAndroid ? { latencyHint: "playback" } : {});
    ensureAudioRouting();
    scheduleGameAudioAssets();
    listenForLife();
    emit("audioOpened");
  } catch (error) {
    stage.audioContext = null;
    console.warn("Audio initialization skipped:", error);
  }
}

on("runStarting", () => {
  openAudio();
  ensureAudioRouting();
  wake();
});

/** Browsers hold sound back until the player acts, and may stop it while the page is away or the speakers change. */
function listenForLife(): void {
  document.addEventListener("pointerdown", wake, true);
  for (const type of ["pointerup", "touchend", "click", "keydown"]) document.addEventListener(type, unlock, true);
  for (const type of ["focus", "pageshow"]) window.addEventListener(type, wakeAgain);
  document.addEventListener("visibilitychange", wakeAgain);
  navigator.mediaDevices?.addEventListener("devicechange", wakeAgain);
}

function wake(): void {
  const context = stage.audioContext;
  if (context && context.state !== "running" && context.state !== "closed") context.resume().catch(() => {});
}

let isUnlocked = false;

/** Older iPhones are silent until something has played within a tap: one sample of nothing is enough. */
function unlock(): void {
  wake();
  const context = stage.audioContext;
  if (isUnlocked || !context || context.state === "closed") return;
  isUnlocked = true;
  const silence = context.createBufferSource();
  silence.buffer = context.createBuffer(1, 1, 22_050);
  silence.connect(context.destination);
  silence.onended = () => silence.disconnect();
  silence.start();
}

/** Only what was once heard comes back by itself: before the player's first act a browser would refuse. */
function wakeAgain(): void {
  if (!document.hidden && navigator.userActivation?.hasBeenActive !== false) wake();
}

exposeToConsole({ openAudio });
