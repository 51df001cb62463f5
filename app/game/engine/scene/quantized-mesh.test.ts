/*
 * Checks the decoder with one small triangle, whose fields are packed by `text` and read back as
 * plain numbers. The failure cases reuse that triangle and each spoil a single field.
 */
import { expect, test } from "vitest";
import { type QuantizedMesh, readQuantizedMesh } from "./quantized-mesh";

/**
 * `btoa` accepts only characters up to 255, so the numbers are passed byte by byte.
 */
const text = (numbers: Int16Array | Uint16Array | Int8Array) =>
  btoa(String.fromCharCode(...new Uint8Array(numbers.buffer)));

const triangle: QuantizedMesh = {
  count: 3,
  pos: `FgAy9ohO${text(new Int16Array([0, 32767, 0, -32767, 0, 0]))}`,
  nor: text(new Int8Array([0, 127, 0, 0, 127, 0, 0, -127, 0])),
  uv: text(new Uint16Array([0, 0, 65535, 0, 0, 65535])),
  uvMin: [-1, 2],
  uvRange: [3, 0.5],
  idx: text(new Uint16Array([0, 1, 2])),
};

test("reads positions, normals, texture coordinates and indices", () => {
  const { attributes, index } = readQuantizedMesh(triangle);
  // Scaling back and rounding removes the 32-bit float error before the comparison.
  expect(Array.from(attributes.position?.array ?? [], (value) => Math.round(value * 32767))).toEqual([
    ...[22, -2510, 20104],
    ...[0, 32767, 0],
    ...[-32767, 0, 0],
  ]);
  expect([...(attributes.normal?.array ?? [])]).toEqual([0, 1, 0, 0, 1, 0, 0, -1, 0]);
  // The largest u, 65535, becomes -1 + 3 = 2, and the largest v becomes 2 + 0.5 = 2.5.
  expect([...(attributes.uv?.array ?? [])]).toEqual([-1, 2, 2, 2, -1, 2.5]);
  expect([...(index?.array ?? [])]).toEqual([0, 1, 2]);
});

test.each([
  ["too few positions", { pos: "FgAy9ohO" }],
  ["an index out of range", { idx: text(new Uint16Array([0, 1, 3])) }],
  ["half a value", { uv: btoa("x") }],
  ["invalid Base64", { nor: "?" }],
])("throws for a mesh with %s", (_, fault) => {
  expect(() => readQuantizedMesh({ ...triangle, ...fault })).toThrow();
});
