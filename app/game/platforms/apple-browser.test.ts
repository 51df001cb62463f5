/*
 * Feeds user agents and touch point counts to `appleBrowser` and compares the names of the flags
 * that hold.
 */
import { expect, test } from "vitest";
import { appleBrowser } from "./apple-browser";

const SAFARI = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.4 Safari/605.1.15";

test.each([
  ["a Mac", SAFARI, 0, "macSafari"],
  ["an iPad that claims to be a Mac", SAFARI, 5, "ios ipad"],
  ["another browser on a Mac", SAFARI.replace("Version", "Chrome"), 0, ""],
  ["an iPhone", "Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) Safari/604.1", 5, "ios"],
  ["a Windows tablet", "Mozilla/5.0 (Windows NT 10.0) Safari/537.36", 10, ""],
])("%s is recognized", (_, userAgent, touchPoints, kinds) => {
  // Sorted by name, so the order of the object's fields doesn't matter: an iPad gives "ios ipad",
  // a Windows tablet "".
  const found = Object.entries(appleBrowser(userAgent, touchPoints)).flatMap(([kind, holds]) => (holds ? kind : []));
  expect(found.sort().join(" ")).toBe(kinds);
});
