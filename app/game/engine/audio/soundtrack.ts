/** Plays the soundtrack while a run goes: a little ahead of time, as hard as the fight is. */

import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ensureAudioRouting } from "./buses";
import { audibleContext } from "./context";
import { isEngineRunning, stopEngineLoop } from "./engine-sound";
import { noise } from "./noise";
import { getMusicAudioOutput } from "./sound-outputs";
import { SoundtrackRoom } from "./soundtrack-room";
import { intensityOf, moodOf, nextBar, stepLength } from "./soundtrack-score";

declare module "../../core/services" {
  interface Services {
    virizaAudioV2: {
      /** The soundtrack, drawn without playing it. */
      renderDemo(seconds?: number, sector?: number): Promise<AudioBuffer>;
      music(): { on: boolean; intensity: number; sector: number; step: number };
      /** Whether the engines are heard. */
      engine(): boolean;
    };
  }
}

const TICK_MS = 30;
/** Seconds of music that are always handed over ahead, so that a busy page doesn't make it stumble. */
const AHEAD = 0.6;
/** Share of the way to the fight's intensity that a tick goes. */
const EASE = 0.05;

const music = {
  timer: 0,
  /** The next step, and its time on the audio clock. */
  step: 0,
  nextTime: 0,
  intensity: 0.2,
  /** Sector, from 0, whose mood is played. */
  sector: 0,
  room: null as SoundtrackRoom | null,
};

/** Starts the music; while it plays already, it only turns to the present sector. */
export function playBackgroundMusic(): void {
  ensureAudioRouting();
  if (!stage.audioContext) return;
  music.sector = run.levelIndex;
  if (music.timer) return;
  music.step = 0;
  music.nextTime = stage.audioContext.currentTime + 0.1;
  music.timer = window.setInterval(tick, TICK_MS);
}

/** Stops the music and the engines. Notes that have begun ring out. */
export function stopBackgroundMusic(): void {
  clearInterval(music.timer);
  music.timer = 0;
  stopEngineLoop();
}

on("sectorShown", (index) => {
  music.sector = index;
  music.step = nextBar(music.step);
});

/** What takes a while to make is made one by one before a run: no ship must stand still for it. */
on("audioOpened", () => {
  const context = stage.audioContext;
  if (!context) return;
  setTimeout(buildRoom);
  for (const colour of ["brown", "white", "crackle"] as const) setTimeout(() => noise(context, colour));
  // Browsers draw each wave when it is first asked for.
  for (const type of ["sawtooth", "triangle"] as const) setTimeout(() => new OscillatorNode(context, { type }));
});

function buildRoom(): void {
  const output = getMusicAudioOutput();
  if (output) music.room ??= new SoundtrackRoom(output);
}

function tick(): void {
  const context = audibleContext();
  if (!context) return;
  buildRoom();
  if (!music.room) return;
  music.intensity += EASE * (fightIntensity() - music.intensity);
  const mood = moodOf(music.sector);
  const now = context.currentTime;
  if (music.nextTime < now - AHEAD) music.nextTime = now + 0.05;
  while (music.nextTime < now + AHEAD) {
    music.room.playStep(music.step, mood, music.intensity, music.nextTime);
    music.step++;
    music.nextTime += stepLength(mood, music.intensity);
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

/** Draws calm, groove and boss one after another; the last second is left to the tails. */
function renderDemo(seconds = 30, sector = 0): Promise<AudioBuffer> {
  const context = new OfflineAudioContext(2, Math.floor(44100 * seconds), 44100);
  const room = new SoundtrackRoom(context.destination);
  const mood = moodOf(sector);
  let step = 0;
  for (let at = 0.05; at < seconds - 1; step++) {
    const share = at / seconds;
    const intensity = share < 0.25 ? 0.18 : share < 0.62 ? 0.7 : 1;
    room.playStep(step, mood, intensity, at);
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
