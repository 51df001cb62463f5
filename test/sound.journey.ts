/*
 * Measures the game's sound from inside the page and counts its audio nodes from outside, through
 * a DevTools session. An analyser on the master gain gives the loudest recent sample, which must
 * rise after the launch click and fall to zero when muted. Then a burst of effects creates many
 * nodes, and most of them must be gone after garbage collection. The listeners are attached before
 * the WebAudio events are enabled, so that no node is missed.
 */
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";

const soon = { timeout: 30_000 };

test("sound starts with a click and can be muted, and heavy fire doesn't leak audio nodes", async () => {
  const { page, errors } = await openPage({ width: 960, height: 540 });
  const session = await page.context().newCDPSession(page);
  const nodes = new Set<string>();
  let made = 0;
  session.on("WebAudio.audioNodeCreated", ({ node }) => {
    nodes.add(node.nodeId);
    made++;
  });
  session.on("WebAudio.audioNodeWillBeDestroyed", ({ nodeId }) => nodes.delete(nodeId));
  await session.send("WebAudio.enable");

  // Suspends the context first, so that only the click can bring it to life. `loudest` becomes a
  // global of the page, which later calls can reach.
  await page.evaluate(`audioContext.suspend().then(() => {
    const analyser = new AnalyserNode(audioContext, { fftSize: 32768 });
    masterGainNode.connect(analyser);
    const samples = new Float32Array(analyser.fftSize);
    loudest = () => {
      analyser.getFloatTimeDomainData(samples);
      return samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    };
  })`);
  const loudest = () => page.evaluate<number>("loudest()");
  await page.click("#dvLaunch");
  await expect.poll(loudest, soon).toBeGreaterThan(0.02);
  await page.evaluate("toggleMute()");
  // Exactly 0 takes a moment: all 32768 samples in the analyser's window must be silent, about 0.7
  // seconds at 48 kHz.
  await expect.poll(loudest, soon).toBe(0);
  await page.evaluate("toggleMute()");

  // Plays every weapon and three other effects 40 times, 20 ms apart, so that many shots overlap.
  await page.evaluate(`new Promise((done) => {
    let turns = 40;
    const timer = setInterval(() => {
      for (const id of VirizaWeaponAudio.ids) VirizaWeaponAudio.play(id, audioContext, sfxGainNode, audioContext.currentTime);
      playObstacleImpact("viriza");
      playEnemyLaserSound({});
      playDashSound();
      if (--turns === 0) done(clearInterval(timer));
    }, 20);
  })`);
  await page.evaluate("stopBackgroundMusic()");
  expect(made).toBeGreaterThan(1200);
  // Finished nodes are reported as destroyed only once they are collected, so each poll forces a
  // collection before it counts.
  const remaining = async () => {
    await session.send("HeapProfiler.collectGarbage");
    return nodes.size;
  };
  // Buses and some reusable filters remain. If one node per shot leaked, a third of all nodes would remain.
  await expect.poll(remaining, soon).toBeLessThan(made / 5);
  expect(errors).toEqual([]);
});
