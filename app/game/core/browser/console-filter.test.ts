/*
 * Checks the console filter on a held clock that the test itself moves forward.
 */
import { expect, it } from "vitest";
import { clock } from "../loop/clock";
import { installConsoleFilter } from "./console-filter";

it("a repeated warning is shown every 2.5 seconds, and doesn't hide others", () => {
  clock.hold();
  const heard: unknown[] = [];
  const output = { info: () => {}, warn: (...parts: unknown[]) => void heard.push(parts[0]) };
  installConsoleFilter(output);
  for (let i = 0; i < 51; i++) {
    output.warn("A job failed:", new Error("no ship"));
    clock.skip(101);
  }
  output.warn("A job failed:", new Error("no sky"));
  // The first text passes at 0, 2525 and 5050 ms, the other text once.
  expect(heard).toHaveLength(4);
});
