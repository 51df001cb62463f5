/*
 * Opens the page and waits for the game, then advances it by 60, which must add exactly 60
 * simulation steps without any error.
 */
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

test("the page opens, steps and has nothing to complain about", async () => {
  const { page, errors } = await openPage();
  await until(page, "window.__virizaGameInitialized === true");

  const steps = await page.evaluate<number>(
    "{ const before = simulationSteps; advance(60); simulationSteps - before; }",
  );
  expect(steps).toBe(60);
  expect(errors).toEqual([]);
});
