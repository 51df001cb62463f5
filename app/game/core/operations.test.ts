import { describe, expect, it, vi } from "vitest";
import { layerPlace } from "./layers";
import { after, before, checkOperations, define, ops, wrap } from "./operations";

declare module "./operations" {
  interface Operations {
    testPath(amount: number): string;
    testAlone(): void;
    testNobody(): void;
  }
}

describe("operations", () => {
  it("runs layers in the order of the list, whatever the order of adding", () => {
    wrap("testPath", "pilot-talents", (next) => (amount) => `talents(${next(amount + 1)})`);
    define("testPath", (amount) => `body ${amount}`);
    wrap("testPath", "shield-grid", (next) => (amount) => `war(${next(amount * 2)})`);
    wrap("testPath", "account", (next) => (amount) => (amount < 0 ? "refused" : next(amount)));
    expect(layerPlace("shield-grid")).toBeLessThan(layerPlace("pilot-talents"));
    expect(ops.testPath(1)).toBe("talents(war(body 4))");
    expect(ops.testPath(-1)).toBe("refused");
  });

  it("reports a failing reaction once and goes on", () => {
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
    expect(report).toHaveBeenCalledTimes(1);
    report.mockRestore();
  });

  it("refuses a second body, a layer added twice, an unknown layer and an unknown operation", () => {
    expect(() => define("testPath", () => "again")).toThrow("two bodies");
    expect(() => wrap("testPath", "shield-grid", (next) => next)).toThrow("twice");
    expect(() => wrap("testPath", "nowhere" as never, (next) => next)).toThrow("not in the list");
    checkOperations();
    wrap("testNobody", "controls", (next) => next);
    expect(checkOperations).toThrow('unknown operation "testNobody"');
  });
});
