/*
 * Feeds invented timestamps and frame rates to the monitors and the frame statistics and checks
 * their decisions, so no real time passes. The resolution cases pass one finished window per
 * second, while the effects cases simulate single frames and let the monitor measure the seconds
 * itself. Every test builds its own instance, because the counters carry over from call to call
 * and the order of the samples decides the result.
 */
import { describe, expect, it } from "vitest";
import { BloomMonitor, EffectsMonitor, ResolutionMonitor } from "./frame-rate-monitors";
import { FrameStatistics } from "./frame-statistics";

describe("resolution monitor", () => {
  const poor = { p95: 30, fps: 40 };
  const smooth = { p95: 16.7, fps: 60 };
  // Both this and `limit` sit exactly on a threshold. The comparisons are strict, so 17.5 ms isn't
  // smooth and 22 ms isn't slow, and either one breaks a streak.
  const between = { p95: 17.5, fps: 60 };
  const limit = { p95: 22, fps: 60 };

  // Twelve smooth windows are needed for 0.96: the drop comes at 61 s, the tenth smooth window
  // ends at 71 s, but the 12 s gap lasts until 73 s.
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
    const monitor = new ResolutionMonitor({ scale: 1, tier: 0 });
    // Starts late, since no change is allowed in the first seconds.
    for (const [i, window] of windows.entries()) {
      monitor.update({ ...window, now: 60_000 + i * 1000 }, isPhone, true);
    }
    expect(monitor.budget).toEqual({ scale, tier });
  });

  it("restores full resolution when automatic quality is turned off", () => {
    // The desktop flag is set, yet the phone tier must return to 0 too.
    const monitor = new ResolutionMonitor({ scale: 0.76, tier: 2 });
    expect(monitor.update({ ...poor, now: 60_000 }, false, false)).toBe(true);
    expect(monitor.budget).toEqual({ scale: 1, tier: 0 });
  });
});

describe("effects monitor", () => {
  /** Simulates seconds with the given frame rates and returns the requested level changes. */
  function play(monitor: EffectsMonitor, seconds: number[], isAllowed = true): number[] {
    const steps: number[] = [];
    let now = 0;
    monitor.addFrame(now, false, isAllowed);
    monitor.addFrame(now, true, isAllowed);
    for (const fps of seconds) {
      for (let i = 0; i < fps; i++) {
        // The tiny surplus keeps rounding from leaving the last frame just short of 1000 ms, which
        // would stretch the second by a frame.
        now += 1000 / fps + 1e-6;
        steps.push(monitor.addFrame(now, true, isAllowed));
      }
    }
    return steps.filter(Boolean);
  }

  // A faster second takes back one slow second instead of clearing the count: 4, 3, 4 gives no
  // step, and one more slow second reaches 5.
  it.each([
    { seconds: Array(4).fill(20), steps: [] },
    { seconds: Array(5).fill(20), steps: [-1] },
    { seconds: [20, 20, 20, 20, 40, 20], steps: [] },
    { seconds: [20, 20, 20, 20, 40, 20, 20], steps: [-1] },
    { seconds: Array(20).fill(55), steps: [1] },
    { seconds: [...Array(19).fill(55), 45, 55], steps: [] },
    { seconds: Array(9).fill(20), isAllowed: false, steps: [] },
  ])("$seconds frames per second: $steps", ({ seconds, isAllowed, steps }) => {
    expect(play(new EffectsMonitor(), seconds, isAllowed)).toEqual(steps);
  });

  it("restores effects after 20 good seconds, no matter how long it was slow", () => {
    // The count of slow seconds stops at 5, so the first good second ends the -1 results; the
    // twentieth gives 1.
    expect(play(new EffectsMonitor(), [...Array(60).fill(20), ...Array(20).fill(55)]).at(-1)).toBe(1);
  });

  it("ignores the time while the page was suspended", () => {
    const monitor = new EffectsMonitor();
    monitor.addFrame(0, true, true);
    // The gap of 4500 ms restarts the second, so two frames in the next 1000 ms give 2 fps.
    expect([4500, 5400, 5500].map((now) => monitor.addFrame(now, true, true))).toEqual([0, 0, 0]);
    expect(monitor.fps).toBe(2);
  });
});

it("bloom is too slow after more than 5 s below 36 fps; one good frame restarts the count", () => {
  const monitor = new BloomMonitor();
  // Counting restarts at 5020, so 10,020 is exactly 5000 ms and still allowed.
  const frames = [
    [35, 100],
    [35, 5000],
    [40, 5010],
    [35, 5020],
    [35, 10_020],
    [35, 10_021],
  ] as const;
  expect(frames.map(([fps, now]) => monitor.isTooSlow(fps, now))).toEqual([false, false, false, false, false, true]);
});

it("evaluates a window after one second and at least ten frames", () => {
  const statistics = new FrameStatistics();
  let now = 1000;
  const frame = (ms: number) => {
    now += ms;
    return statistics.addFrame(now);
  };
  // These frames span 1200 ms but hold only eight intervals.
  expect([0, ...Array(8).fill(150)].map(frame)).not.toContain(true);
  expect([150, 150].map(frame)).toEqual([false, true]);
  const times = [...Array(17).fill(50), 40, 60, 70];
  expect(times.map(frame).lastIndexOf(true)).toBe(19);
  expect(statistics).toMatchObject({ p95: 60, p99: 70, lastHitches: 20, totalHitches: 30 });
});

it("ignores a frame with an earlier timestamp than the last one", () => {
  const statistics = new FrameStatistics();
  for (const now of [1000, 990, 1010]) statistics.addFrame(now);
  // 50 fps is the 20 ms from 990 to 1010; measuring from 1000 would give 100.
  expect(statistics.average).toBe(50);
});
