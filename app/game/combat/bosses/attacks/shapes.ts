/**
 * The flat shapes of warnings. Their cover is written into their corners: lines shine to both sides, and areas grow
 * denser toward where the danger is. A cover of 1 is the material's own opacity.
 */
import { type BufferGeometry, Float32BufferAttribute, PlaneGeometry, RingGeometry } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

const FULL = Math.PI * 2;

function cover(shape: BufferGeometry, coverOf: (corner: number) => number): BufferGeometry {
  const corners = shape.getAttribute("position").count;
  const colors = Array.from({ length: corners }, (_, corner) => [1, 1, 1, coverOf(corner)]);
  return shape.setAttribute("color", new Float32BufferAttribute(colors.flat(), 4));
}

/** A part of a ring, its cover running from the inner edge to the outer one. Angles are in radians. */
function band(inner: number, outer: number, from: number, to: number, segments = 56, start = 0, length = FULL) {
  return cover(new RingGeometry(inner, outer, segments, 1, start, length), (i) => (i <= segments ? from : to));
}

/** The outline of a circle of the size 1, shining to both sides, over a faint tint. */
export const outlineShape = () =>
  mergeGeometries([band(0, 0.6, 0.14, 0.18), band(0.6, 0.9, 0.18, 0.5), band(0.9, 1, 1, 1), band(1, 1.14, 0.4, 0)]);

export const discShape = () => band(0, 1, 1, 1, 48);

export const crossBarShape = () => cover(new PlaneGeometry(1.5, 0.14), () => 1);

/** Lays shapes on the deck so that their angles are bearings there, from +x toward +z. */
const onDeck = (...parts: BufferGeometry[]) => mergeGeometries(parts).rotateX(Math.PI / 2);

/** A ring of the size 1 without a gap's bearings; it leaves a glow behind as it grows. */
export function waveShape(gapAt: number, gap: number): BufferGeometry {
  const arc = (inner: number, outer: number, from: number, to: number) =>
    band(inner, outer, from, to, 72, gapAt + gap / 2, FULL - gap);
  return onDeck(arc(0.72, 0.93, 0, 0.45), arc(0.93, 1, 1, 1), arc(1, 1.03, 0.5, 0));
}

/** A line along a bearing. Its width lies on the side of greater bearings, that of a negative one on the other side. */
function line(inner: number, outer: number, bearing: number, width: number, strength: number): BufferGeometry {
  const strip = new PlaneGeometry(outer - inner, Math.abs(width));
  return cover(strip.translate((inner + outer) / 2, width / 2, 0).rotateZ(bearing), () => strength);
}

/** The area between two bearings, from one distance to another, with lines within its sides. */
export function sectorShape(
  [inner, outer]: readonly [number, number],
  [from, to]: readonly [number, number],
  { lines = 3, width = 0.07 } = {},
): BufferGeometry {
  const area = new RingGeometry(inner, outer, 40, 1, Math.min(from, to), Math.abs(to - from));
  const inward = from < to ? width : -width;
  return onDeck(
    cover(area, () => 1),
    line(inner, outer, from, inward, lines),
    line(inner, outer, to, -inward, lines),
  );
}

/** A whirl of three arms between two radii, with a line where it ends. */
export function whirlShape(inner: number, outer: number): BufferGeometry {
  const shape = new RingGeometry(inner, outer, 96, 10);
  const corners = shape.getAttribute("position");
  cover(shape, (corner) => {
    const [x, y] = [corners.getX(corner), corners.getY(corner)];
    const out = (Math.hypot(x, y) - inner) / (outer - inner);
    const arm = 0.5 + 0.5 * Math.cos(3 * Math.atan2(y, x) + 7 * out);
    return (0.4 + 2.8 * arm ** 3) * (1 - 0.5 * out);
  });
  return mergeGeometries([shape, band(outer - 0.07, outer, 3, 3, 96)]);
}
