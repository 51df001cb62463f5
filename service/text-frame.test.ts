/*
 * Builds masked frames from the output of `textFrame` and checks that `readTextFrame` returns
 * their text, but undefined for a cut, doubled or unmasked one.
 */
import { expect, test } from "vitest";
import { readTextFrame, textFrame } from "./text-frame.ts";

/** A message as browsers send it: with a mask. */
function masked(text: string): Buffer {
  const frame = textFrame(text);
  const headerBytes = frame.length - Buffer.byteLength(text);
  const mask = Buffer.from([0x12, 0x34, 0x56, 0x78]);
  const content = frame.subarray(headerBytes).map((byte, index) => byte ^ (mask[index % 4] as number));
  const header = frame.subarray(0, headerBytes);
  // The top bit announces the mask; the lower seven keep the length.
  header[1] = (header[1] as number) | 0x80;
  return Buffer.concat([header, mask, content]);
}

test("a message is read if it arrives alone and in one piece", () => {
  // Lengths count bytes, not characters: 62 times "é" makes 124. From 126 on, the header needs an
  // extended length.
  for (const text of ["{}", "é".repeat(62), "x".repeat(125), "x".repeat(126), "é".repeat(4000)]) {
    expect(readTextFrame(masked(text))).toBe(text);
    expect(readTextFrame(masked(text).subarray(0, -1))).toBeUndefined();
    expect(readTextFrame(Buffer.concat([masked(text), masked(text)]))).toBeUndefined();
    expect(readTextFrame(textFrame(text))).toBeUndefined(); // pages always use a mask
  }
});
