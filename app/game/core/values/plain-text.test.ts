import { expect, test } from "vitest";
import { plainText } from "./plain-text";

// Forty accents shrink to three, while joiners survive between visible characters but count as
// nothing on their own.
test.each([
  [" Hi\n\tthere\u202e!\0 ", "Hi there !"],
  ["\u200b\u2060\u3164\u2800\u00ad", ""],
  ["\u200d \ufe0f\u0301", ""],
  [`Z${"\u0317".repeat(40)}o`, "Z\u0317\u0317\u0317o"],
  ["e\u0301 ที่ क्षिं 👩‍🚀 ❤️", "é ที่ क्षिं 👩‍🚀 ❤️"],
])("%j becomes %j", (text, expected) => {
  expect(plainText(text)).toBe(expected);
});
