/*
 * Runs the nesting, the reactions and the start-up check against one module-level registry that
 * nothing resets between tests. The tests therefore build on each other: the last one needs the
 * body and the shield-grid layer that the first gave testPath.
 */
import { describe, expect, it, vi } from "vitest";
import { layerPosition } from "./layers";
import { after, before, checkOperations, define, ops, wrap } from "./operations";

declare module "./operations" {
  interface Operations {
    testPath(amount: number): string;
    testAlone(): void;
    testNobody(): void;
  }
}

describe("operations", () => {
  it("nests layers in the order of the list, no matter in which order they are added", () => {
    wrap("testPath", "pilot-talents", (next) => (amount) => `talents(${next(amount + 1)})`);
    define("testPath", (amount) => `body ${amount}`);
    wrap("testPath", "shield-grid", (next) => (amount) => `war(${next(amount * 2)})`);
    wrap("testPath", "account", (next) => (amount) => (amount < 0 ? "refused" : next(amount)));
    expect(layerPosition("shield-grid")).toBeLessThan(layerPosition("pilot-talents"));
    // From the outside in, account passes 1 on, pilot-talents makes it 2 and shield-grid 4.
    expect(ops.testPath(1)).toBe("talents(war(body 4))");
    // The bare text proves that account is outermost: inside pilot-talents it would get 0 and pass
    // it on.
    expect(ops.testPath(-1)).toBe("refused");
  });

  it("logs a failing reaction once and carries on", () => {
    const report = vi.spyOn(console, "error").mockImplementation(() => {});
    const seen: string[] = [];
    define("testAlone", () => void seen.push("body"));
    before("testAlone", "controls", () => {
      throw new Error("broken");
    });
    after("testAlone", "story", () => void seen.push("after"));
    ops.testAlone();
    ops.testAlone();
    expect(seen).toEqual(["body", "after", "body", "after"]);
    // The reaction throws on both calls, but only the first is logged.
    expect(report).toHaveBeenCalledTimes(1);
    report.mockRestore();
  });

  it("rejects a second body, a duplicate layer, an unknown layer and an unknown operation", () => {
    expect(() => define("testPath", () => "again")).toThrow("two bodies");
    expect(() => wrap("testPath", "shield-grid", (next) => next)).toThrow("twice");
    expect(() => wrap("testPath", "nowhere" as never, (next) => next)).toThrow("not in the list");
    // Must come before the next wrap, which leaves an entry without a body in the registry.
    checkOperations();
    wrap("testNobody", "controls", (next) => next);
    expect(checkOperations).toThrow('unknown operation "testNobody"');
  });
});
