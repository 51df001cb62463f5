/*
 * Checks how versions are ordered and which link a player is sent to, one table row per case.
 */
import { expect, test } from "vitest";
import { firstSafeLink, newer } from "./release";

// Parts compare as numbers, so 1.3.10 beats 1.3.9, although it sorts lower as text.
test.each([
  ["1.3.18", "1.3.17", true],
  ["1.3.10", "1.3.9", true],
  ["1.3.17", "1.3.17", false],
  ["1.3", "1.3.0", false],
  ["1.4.x", "1.4.1", false],
  ["", "1.3.17", false],
])("%s is newer than %s: %s", (version, other, isNewer) => {
  expect(newer(version, other)).toBe(isNewer);
});

// Links that don't resolve to https are skipped, and the fallback path wins.
test.each([
  ["https://files.example/app.apk", "https://files.example/app.apk"],
  ["/files/app.apk", "https://kalvion.example/files/app.apk"],
  ["http://files.example/app.apk", "https://kalvion.example/usual"],
  ["javascript:alert(1)", "https://kalvion.example/usual"],
  [undefined, "https://kalvion.example/usual"],
])("the link %s leads to %s", (link, address) => {
  expect(firstSafeLink("https://kalvion.example", link, "/usual")).toBe(address);
});
