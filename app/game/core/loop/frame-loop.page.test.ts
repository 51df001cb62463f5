/*
 * Moves the clock by hand and calls `ops.animate` directly, then counts the simulation steps that
 * ran or looks at the canvas. The tests share one opened game, so unused time and hit stops carry
 * over from case to case, and their order matters.
 */
import { beforeAll, describe, expect, it } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { onWindowResize } from "../browser/viewport";
import { ops } from "../operations";
import { stage } from "../state/stage";
import { clock } from "./clock";
import { advance, SIMULATION_STEP_MS, simulationSteps, triggerHitStop } from "./frame-loop";

/** Runs a frame after a gap and returns the number of its simulation steps. */
function stepsAfter(gap: number): number {
  const steps = simulationSteps();
  clock.skip(gap);
  ops.animate(clock.now());
  return simulationSteps() - steps;
}

beforeAll(() => openGame(1, { drawn: true }));

describe("frame loop", () => {
  it("opens the game", () => {
    expect((window as unknown as Record<string, unknown>).__virizaGameInitialized).toBe(true);
  });

  // The 500 ms gap is cut to 100 and then to four steps, which also empties the accumulator, so
  // the next 16 ms fall just short of a step. A negative gap counts as 0.
  it.each([
    { gaps: [40], steps: [2] },
    // 6.667 ms were left over from the previous frame.
    { gaps: [10], steps: [1] },
    { gaps: [500, 16], steps: [4, 0] },
    { gaps: [-30], steps: [0] },
  ])("turns gaps of $gaps ms into $steps steps", ({ gaps, steps }) => {
    expect(gaps.map(stepsAfter)).toEqual(steps);
  });

  it("advances manually, with the clock", () => {
    const [steps, now] = [simulationSteps(), clock.now()];
    advance(60);
    expect(simulationSteps() - steps).toBe(60);
    expect(clock.now() - now).toBeCloseTo(60 * SIMULATION_STEP_MS);
  });

  it("freezes for at most 220 ms, and ignores a minor hit stop right after another", () => {
    stepsAfter(500);
    triggerHitStop(500, true);
    expect(stepsAfter(210)).toBe(0);
    expect(stepsAfter(20)).toBe(1);
    triggerHitStop(60);
    expect(stepsAfter(50)).toBe(0);
    // The freeze ended 40 ms ago, but the frame's whole 50 ms count, which makes three steps.
    expect(stepsAfter(50)).toBe(3);
    // Only 100 ms after the last minor one, less than the 220 required, so nothing freezes.
    triggerHitStop(60);
    expect(stepsAfter(50)).toBe(3);
  });

  it("resizes the canvas only right before rendering", () => {
    drawFrames(1);
    const { canvas } = stage;
    const { width } = canvas;
    stage.renderer.setSize(64, 36);
    const small = canvas.width;
    onWindowResize();
    expect(canvas.width).toBe(small);
    ops.animate(clock.now()); // no time has passed, so only the resize causes rendering
    expect(canvas.width).toBe(width);
    const copy = new OffscreenCanvas(width, canvas.height).getContext("2d") as OffscreenCanvasRenderingContext2D;
    copy.drawImage(canvas, 0, 0);
    // Leaves out each pixel's alpha byte, because an opaque black picture would pass otherwise.
    expect(copy.getImageData(0, 0, width, canvas.height).data.some((value, i) => i % 4 < 3 && value > 0)).toBe(true);
  });
});
