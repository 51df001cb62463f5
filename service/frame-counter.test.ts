/*
 * Joins masked frames of many lengths, cuts the bytes into pieces and checks that the pieces'
 * counts add up to the number of frames.
 */
import { expect, test } from "vitest";
import { FrameCounter } from "./frame-counter.ts";

/** A frame as browsers send it, with a mask. */
function frame(length: number): Buffer {
  const header = length < 126 ? [length] : length < 65_536 ? [126, 0, 0] : [127, 0, 0, 0, 0, 0, 0, 0, 0];
  const start = Buffer.from([0x81, ...header]);
  if (length >= 65_536) start.writeUInt32BE(length, 6);
  else if (length >= 126) start.writeUInt16BE(length, 2);
  start[1] = (start[1] as number) | 0x80;
  // All 0xff, so a counter that lost its place would read a huge length here and miss the frames
  // after it.
  return Buffer.concat([start, Buffer.alloc(4 + length, 0xff)]);
}

test.each([1, 7, 65_536, 1_000_000])("frames are counted when they arrive in pieces of %i bytes", (size) => {
  const data = Buffer.concat([0, 5, 125, 126, 0, 300, 65_535, 65_536, 0, 1].map(frame));
  const counter = new FrameCounter();
  let frames = 0;
  for (let start = 0; start < data.length; start += size) frames += counter.count(data.subarray(start, start + size));
  expect(frames).toBe(10);
});
