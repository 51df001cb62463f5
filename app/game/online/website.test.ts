/*
 * Checks that a subdomain of the site counts as the website, a lookalike name doesn't, and
 * localhost needs `/play`.
 */
import { expect, test } from "vitest";
import { isWebsite } from "./website";

test.each([
  ["play.kalvion.example", "/", true],
  ["notkalvion.example", "/", false],
  ["localhost", "/play/", true],
  ["localhost", "/", false],
])("%s%s is the game's website: %s", (hostname, pathname, expected) => {
  expect(isWebsite({ hostname, pathname }, "https://kalvion.example/")).toBe(expected);
});
