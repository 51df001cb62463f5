import { ShaderChunk } from "three";
import { expect, test } from "vitest";
import "./shader-chunks";

// A new version of three.js may write them differently. The game would then look the same, but draw more slowly.
test("three.js's slow colour conversion is replaced", () => {
  expect(ShaderChunk.colorspace_pars_fragment).toContain("exactTransferOETF");
});
