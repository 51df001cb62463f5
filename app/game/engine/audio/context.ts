/** The page's only AudioContext: created at start-up, resumed on user input, and retried when a run starts. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { ensureAudioRouting } from "./buses";
import { scheduleGameAudioAssets } from "./sound-files";

/** The audio context, or null while it is suspended or the game is muted. */
export function audibleContext(): AudioContext | null {
  const context = stage.audioContext;
  return context?.state === "running" && !progress.muted ? context : null;
}

/** Creates the audio context if there is none. If that fails, the game runs without sound. */
export function openAudio(): void {
  if (stage.audioContext || typeof AudioContext === "undefined") return;
  try {
    // Slow phones need a larger buffer, or the sound stutters.
    stage.audioContext = new AudioContext(runtimeProfile.isAndroid ? { latencyHint: "playback" } : {});
    ensureAudioRouting();
    scheduleGameAudioAssets();
    resumeOnActivity();
    emit("audioOpened");
  } catch (error) {
    stage.audioContext = null;
    console.warn("Audio initialization skipped:", error);
  }
}

on("runStarting", () => {
  openAudio();
  ensureAudioRouting();
  resumeAudio();
});

/**
 * Browsers keep a context suspended until the first user gesture. They may also suspend it when the output device
 * changes. While the page is hidden, the game is silent.
 */
function resumeOnActivity(): void {
  document.addEventListener("pointerdown", resumeAudio, true);
  for (const type of ["pointerup", "touchend", "click", "keydown"]) document.addEventListener(type, unlock, true);
  for (const type of ["focus", "pageshow"]) window.addEventListener(type, resumeIfAllowed);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) stage.audioContext?.suspend().catch(() => {});
    else resumeIfAllowed();
  });
  navigator.mediaDevices?.addEventListener("devicechange", resumeIfAllowed);
}

/** Resumes the sound, unless the page is hidden. */
export function resumeAudio(): void {
  const context = stage.audioContext;
  if (document.hidden || !context || context.state === "running" || context.state === "closed") return;
  context.resume().catch(() => {});
}

let isUnlocked = false;

/** Older iPhones stay silent until a sound has played inside a tap handler. One silent sample is enough. */
function unlock(): void {
  resumeAudio();
  const context = stage.audioContext;
  if (isUnlocked || !context || context.state === "closed") return;
  isUnlocked = true;
  const silence = context.createBufferSource();
  silence.buffer = context.createBuffer(1, 1, 22_050);
  silence.connect(context.destination);
  silence.onended = () => silence.disconnect();
  silence.start();
}

/** Browsers refuse to resume before the first user gesture. */
function resumeIfAllowed(): void {
  if (navigator.userActivation?.hasBeenActive !== false) resumeAudio();
}

exposeToConsole({ openAudio });
