/*
 * Starts a run in the opened game and taps its master bus with an analyser, expecting silence
 * before the start, sound in play, exact silence once muted and sound again after unmuting.
 */
import { beforeAll, expect, test } from "vitest";
import { advance, openGame } from "../../../test/open-game";
import { ops } from "../core/operations";
import { stage } from "../core/stage";

beforeAll(() => openGame());

/** The loudest sample of the last 0.7 s on the master bus. */
function listen(): () => number {
  const analyser = new AnalyserNode(stage.audioContext as AudioContext, { fftSize: 32768 });
  stage.masterGainNode?.connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  return () => {
    analyser.getFloatTimeDomainData(samples);
    return samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  };
}

test("a run is heard, and nothing of it when muted", async () => {
  const loudest = listen();
  const soon = { timeout: 10_000 };
  expect(loudest()).toBe(0);
  ops.startGame();
  advance(10);
  await expect.poll(loudest, soon).toBeGreaterThan(0.02);
  ops.toggleMute();
  // Polled, since the analyser's window still holds samples from before the mute, about 0.68 s of
  // them at 48 kHz.
  await expect.poll(loudest, soon).toBe(0);
  ops.toggleMute();
  await expect.poll(loudest, soon).toBeGreaterThan(0.02);
});
