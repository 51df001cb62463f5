/*
 * Feeds the three watchers invented frame rates and timestamps and checks which remedy they ask
 * for and when. No real clock is involved: each test passes its own times, so the waiting periods
 * between steps can be traced by hand. The picture tests hand over finished one-second windows and
 * look at the budget left at the end. The effects tests go frame by frame, because that watch
 * closes its seconds itself. Many cases sit right on a threshold or one second short of it, so a
 * changed limit or comparison shows up here.
 */
import { describe, expect, it } from "vitest";
import { BloomWatch, EffectsWatch, PictureWatch } from "./frame-rate-watchers";
import { FrameStatistics } from "./frame-statistics";

describe("picture watch", () => {
  const poor = { p95: 30, fps: 40 };
  const smooth = { p95: 16.7, fps: 60 };
  // Exactly 17.5 ms is neither poor nor stable, since stable must be below it. Such a window
  // resets both counts.
  const between = { p95: 17.5, fps: 60 };
  // Exactly 22 ms isn't poor yet, because the watch asks for more than 22.
  const limit = { p95: 22, fps: 60 };

  // On desktops the second poor window, at 61 s, lowers the scale to 0.92. The next step must wait
  // until 67 s, so seven windows, ending at 66 s, give only one. A long stretch goes 0.92, 0.84,
  // 0.76, 0.68 and stops at 0.65. The way back needs ten stable windows and also 12 s since the
  // last step, hence twelve smooth ones, up to 73 s. A phone steps after one poor window and then
  // every 5 s, up to tier 2.
  it.each([
    { name: "two poor seconds", windows: [poor, poor], scale: 0.92 },
    { name: "one poor second between others", windows: [poor, between, poor, limit, poor], scale: 1 },
    { name: "poor seconds within 6 s of the last step", windows: Array(7).fill(poor), scale: 0.92 },
    { name: "a long poor stretch", windows: Array(60).fill(poor), scale: 0.65 },
    { name: "ten smooth seconds after it", windows: [poor, poor, ...Array(12).fill(smooth)], scale: 0.96 },
    {
      name: "smooth seconds with a break",
      windows: [poor, poor, ...Array(9).fill(smooth), between, smooth],
      scale: 0.92,
    },
    { name: "one poor second on a phone", windows: [{ p95: 16, fps: 41 }], isPhone: true, tier: 1 },
    { name: "a long poor stretch on a phone", windows: Array(20).fill(poor), isPhone: true, tier: 2 },
    { name: "a phone that recovers", windows: [poor, ...Array(13).fill(smooth)], isPhone: true, tier: 0 },
  ])("$name: scale $scale, tier $tier", ({ windows, isPhone = false, scale = 1, tier = 0 }) => {
    const watch = new PictureWatch({ scale: 1, tier: 0 });
    // The first second closes long after the page was opened.
    for (const [i, window] of windows.entries()) {
      // A new watch has its last change at time 0, so windows that started near 0 would have their
      // first step held back by the gap.
      watch.judge({ ...window, now: 60_000 + i * 1000 }, isPhone, true);
    }
    // Exact equality works for the scale because the watch rounds it to hundredths at each step.
    expect(watch.budget).toEqual({ scale, tier });
  });

  it("gives everything back when the pilot switches it off", () => {
    const watch = new PictureWatch({ scale: 0.76, tier: 2 });
    // The result is true because something was reduced; the poor window itself isn't judged when
    // adjusting is not allowed.
    expect(watch.judge({ ...poor, now: 60_000 }, false, false)).toBe(true);
    expect(watch.budget).toEqual({ scale: 1, tier: 0 });
  });
});

describe("effects watch", () => {
  /** Plays seconds of so many frames each and returns the steps that it asked for. */
  function play(watch: EffectsWatch, seconds: number[], isAllowed = true): number[] {
    const steps: number[] = [];
    let now = 0;
    watch.frame(now, false, isAllowed);
    watch.frame(now, true, isAllowed);
    for (const fps of seconds) {
      for (let i = 0; i < fps; i++) {
        // The tiny extra keeps rounding errors from leaving the last frame just short of 1000 ms,
        // which would close the second one frame late.
        now += 1000 / fps + 1e-6;
        steps.push(watch.frame(now, true, isAllowed));
      }
    }
    // Zeros mean no change and are dropped, so the list holds only -1 and 1.
    return steps.filter(Boolean);
  }

  // The fifth slow second in a row asks for fewer effects. A second at 40 takes one off the slow
  // count: 4, 3, 4 stays quiet, and one more slow second reaches 5. For more effects 20 seconds in
  // a row must reach 50, so a single 45 starts that count again.
  it.each([
    { seconds: Array(4).fill(20), steps: [] },
    { seconds: Array(5).fill(20), steps: [-1] },
    { seconds: [20, 20, 20, 20, 40, 20], steps: [] },
    { seconds: [20, 20, 20, 20, 40, 20, 20], steps: [-1] },
    { seconds: Array(20).fill(55), steps: [1] },
    { seconds: [...Array(19).fill(55), 45, 55], steps: [] },
    { seconds: Array(9).fill(20), isAllowed: false, steps: [] },
  ])("$seconds frames per second: $steps", ({ seconds, isAllowed, steps }) => {
    expect(play(new EffectsWatch(), seconds, isAllowed)).toEqual(steps);
  });

  it("brings effects back after 20 good seconds, however long the slow spell was", () => {
    // The slow count stops at 5. Without that cap it would stand at 60 and still be 40 after the
    // good seconds, and the watch would go on asking for fewer effects.
    expect(play(new EffectsWatch(), [...Array(60).fill(20), ...Array(20).fill(55)]).at(-1)).toBe(1);
  });

  it("leaves out the time that the page slept", () => {
    const watch = new EffectsWatch();
    watch.frame(0, true, true);
    // The gap of 4500 ms exceeds 4000, so a new second starts at 4500. The two frames after it
    // close that second at 5500, which makes 2 frames per second.
    expect([4500, 5400, 5500].map((now) => watch.frame(now, true, true))).toEqual([0, 0, 0]);
    expect(watch.fps).toBe(2);
  });
});

it("bloom goes after more than 5 s below 36 frames per second, and one good frame starts the count afresh", () => {
  const watch = new BloomWatch();
  // The frame at 40 clears the start of the slow spell, which begins again at 5020. At 10 020
  // exactly 5000 ms have passed, which isn't enough; one more millisecond is.
  const frames = [
    [35, 100],
    [35, 5000],
    [40, 5010],
    [35, 5020],
    [35, 10_020],
    [35, 10_021],
  ] as const;
  expect(frames.map(([fps, now]) => watch.isTooSlow(fps, now))).toEqual([false, false, false, false, false, true]);
});

it("closes a window after a second of at least ten frames and finds its slow ones", () => {
  const statistics = new FrameStatistics();
  let now = 1000;
  const frame = (ms: number) => {
    now += ms;
    return statistics.frame(now);
  };
  expect([0, ...Array(8).fill(150)].map(frame)).not.toContain(true);
  expect([150, 150].map(frame)).toEqual([false, true]);
  const times = [...Array(17).fill(50), 40, 60, 70];
  expect(times.map(frame).lastIndexOf(true)).toBe(19);
  expect(statistics).toMatchObject({ p95: 60, p99: 70, lastHitches: 20, totalHitches: 30 });
});

it("counts no frame that bears an earlier time than the one before", () => {
  const statistics = new FrameStatistics();
  for (const now of [1000, 990, 1010]) statistics.frame(now);
  expect(statistics.average).toBe(50);
});
