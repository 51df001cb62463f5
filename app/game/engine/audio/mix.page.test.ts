/*
 * Plays the real audio code in an opened game page and judges the result. Two tests measure
 * rendered samples: the first compares stretches of the soundtrack demo, the second takes the peak
 * of music, shots and effects mixed through the limiter. The third follows the state of the live
 * context while the page is hidden and shown. The page is opened once, before the tests, and they
 * share it.
 */
import { beforeAll, expect, test } from "vitest";
import { openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { addLimiter } from "./buses";
import { blast, enemyShot, hullHit } from "./combat-sounds.data";
import { RUN_LOST } from "./interface-sounds.data";
import { SoundtrackMixer } from "./soundtrack-mixer";
import { moodOf } from "./soundtrack-score";
import { playLayers } from "./synth";
import { playShot } from "./weapon-shots";

beforeAll(() => openGame());

test("the soundtrack gets louder from calm to groove and brighter for a boss", async () => {
  const music = (await services.virizaAudioV2?.renderDemo(16)) as AudioBuffer;
  const samples = music.getChannelData(0);
  /** Loudness (RMS) between two times. Differences between neighbouring samples measure the high frequencies only. */
  const strength = (from: number, to: number, isBright = false) => {
    let sum = 0;
    // The bright measure needs `from` above 0: sample 0 has no neighbour before it, and the sum
    // would become NaN.
    for (let i = from * music.sampleRate; i < to * music.sampleRate; i++) {
      sum += ((samples[i] as number) - (isBright ? (samples[i - 1] as number) : 0)) ** 2;
    }
    return Math.sqrt(sum / (to - from) / music.sampleRate);
  };
  // Without this floor, a silent calm part would make the doubling check below trivial.
  expect(strength(1, 4)).toBeGreaterThan(0.01);
  expect(strength(5, 10)).toBeGreaterThan(2 * strength(1, 4));
  expect(strength(11, 15, true)).toBeGreaterThan(1.05 * strength(5, 10, true));
});

test("the loudest moment of a fight does not clip", async () => {
  await services.VirizaWeaponAudio?.loadSamples(stage.audioContext as AudioContext);
  const context = new OfflineAudioContext(2, 44100 * 3, 44100);
  const master = new GainNode(context);
  addLimiter(master, context.destination);
  const music = new SoundtrackMixer(master);
  // Sixteen boss-intensity steps, the last at 2.1 s. The spacing is close to the score's own step
  // of 60 / 108 / 4 = 0.139 s.
  for (let step = 0; step < 16; step++) music.playStep(step, moodOf(0), 1, 0.14 * step);
  for (let at = 0.5; at < 2.5; at += 0.15) {
    for (const id of ["nova", "void", "rail"]) playShot(id, master, at);
    for (const sound of [blast(1.55), enemyShot("", true), hullHit(true)]) playLayers(master, sound, at);
  }
  playLayers(master, blast(1.25, true), 1);
  playLayers(master, RUN_LOST, 1);
  const mix = await context.startRendering();
  const loudest = mix.getChannelData(0).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  expect(loudest).toBeGreaterThan(0.1);
  // A float render keeps samples beyond 1, so clipping shows up here.
  expect(loudest).toBeLessThan(1);
});

test("a hidden page is silent, even if a run starts in it, and heard again when it is visible", async () => {
  const context = stage.audioContext as AudioContext;
  const show = (isVisible: boolean) => {
    // Must stay configurable, or the second call could not redefine it.
    Object.defineProperty(document, "hidden", { value: !isVisible, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  };
  await ops.startGame();
  await expect.poll(() => context.state).toBe("running");
  show(false);
  await expect.poll(() => context.state).toBe("suspended");
  await ops.startGame();
  // The context is already suspended, so a poll would pass at once. The wait gives a wrong resume
  // time to show.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(context.state).toBe("suspended");
  show(true);
  document.dispatchEvent(new Event("pointerdown")); // in a test, the browser has seen no gesture yet
  await expect.poll(() => context.state).toBe("running");
});
