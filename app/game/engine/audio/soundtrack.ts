/** Plays the soundtrack during a run. Notes are scheduled slightly ahead, with an intensity that follows the fight. */

import { exposeToConsole } from "../../core/console-names";
import { contained } from "../../core/contained";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ensureAudioRouting } from "./buses";
import { audibleContext } from "./context";
import { isEngineRunning, stopEngineLoop } from "./engine-sound";
import { noise } from "./noise";
import { getMusicAudioOutput } from "./sound-outputs";
import { SoundtrackMixer } from "./soundtrack-mixer";
import { intensityOf, moodOf, nextBar, stepLength } from "./soundtrack-score";

declare module "../../core/services" {
  interface Services {
    virizaAudioV2: {
      /** Renders the soundtrack offline. */
      renderDemo(seconds?: number, sector?: number): Promise<AudioBuffer>;
      music(): { on: boolean; intensity: number; sector: number; step: number };
      /** Whether the engine loop is playing. */
      engine(): boolean;
    };
  }
}

const TICK_MS = 30;
/** Seconds of music scheduled ahead, so that a busy main thread causes no gaps. */
const AHEAD = 0.6;
/** How far the intensity moves towards the fight's with each tick, as a fraction. */
const EASE = 0.05;

const music = {
  timer: 0,
  /** The next step to schedule, and its time on the audio clock. */
  step: 0,
  nextTime: 0,
  intensity: 0.2,
  /** The sector whose music plays, counted from 0. */
  sector: 0,
  mixer: null as SoundtrackMixer | null,
};

/** Starts the music. If it is already playing, it only switches to the current sector. */
export function playBackgroundMusic(): void {
  ensureAudioRouting();
  if (!stage.audioContext) return;
  music.sector = run.levelIndex;
  if (music.timer) return;
  music.step = 0;
  music.nextTime = stage.audioContext.currentTime + 0.1;
  music.timer = window.setInterval(contained("The soundtrack", tick), TICK_MS);
}

/** Stops the music and the engine loop. Notes that have started ring out. */
export function stopBackgroundMusic(): void {
  clearInterval(music.timer);
  music.timer = 0;
  stopEngineLoop();
}

on("sectorShown", (index) => {
  music.sector = index;
  music.step = nextBar(music.step);
});

/** Prepares everything slow before the first run, one task at a time, so that it doesn't drop frames in a fight. */
on("audioOpened", () => {
  const context = stage.audioContext;
  if (!context) return;
  setTimeout(createMixer);
  for (const colour of ["brown", "white", "crackle"] as const) setTimeout(() => noise(context, colour));
  // Browsers compute the wavetable of an oscillator type on first use.
  for (const type of ["sawtooth", "triangle"] as const) setTimeout(() => new OscillatorNode(context, { type }));
});

function createMixer(): void {
  const output = getMusicAudioOutput();
  if (output) music.mixer ??= new SoundtrackMixer(output);
}

function tick(): void {
  const context = audibleContext();
  if (!context) return;
  createMixer();
  if (!music.mixer) return;
  music.intensity += EASE * (fightIntensity() - music.intensity);
  const mood = moodOf(music.sector);
  const now = context.currentTime;
  if (music.nextTime < now - AHEAD) music.nextTime = now + 0.05;
  while (music.nextTime < now + AHEAD) {
    const at = music.nextTime;
    music.nextTime += stepLength(mood, music.intensity); // first, so that a step that fails isn't tried forever
    music.mixer.playStep(music.step++, mood, music.intensity, at);
  }
}

function fightIntensity(): number {
  return intensityOf({
    isRunning: run.gameRunning && !run.menuPauseActive,
    isBossAlive: run.enemies.some((enemy) => enemy.isBoss && enemy.health > 0),
    enemies: run.enemies.length,
    meteors: run.obstacles.length,
  });
}

/** Renders calm, groove and boss music in turn. The last second has no new notes, so that reverb and echo can fade. */
function renderDemo(seconds = 30, sector = 0): Promise<AudioBuffer> {
  const context = new OfflineAudioContext(2, Math.floor(44100 * seconds), 44100);
  const mixer = new SoundtrackMixer(context.destination);
  const mood = moodOf(sector);
  let step = 0;
  for (let at = 0.05; at < seconds - 1; step++) {
    const progress = at / seconds;
    const intensity = progress < 0.25 ? 0.18 : progress < 0.62 ? 0.7 : 1;
    mixer.playStep(step, mood, intensity, at);
    at += stepLength(mood, intensity);
  }
  return context.startRendering();
}

publish("virizaAudioV2", {
  renderDemo,
  music: () => ({
    on: music.timer !== 0,
    intensity: Math.round(100 * music.intensity) / 100,
    sector: music.sector,
    step: music.step,
  }),
  engine: isEngineRunning,
});

exposeToConsole({ playBackgroundMusic, stopBackgroundMusic });
