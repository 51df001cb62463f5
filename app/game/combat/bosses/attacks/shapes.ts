/**
 * Flat geometries for warnings. Their vertex colours contain an alpha value, which multiplies the material's opacity.
 * That gives lines a soft glow and makes areas denser where the danger is.
 */
import { type BufferGeometry, Float32BufferAttribute, PlaneGeometry, RingGeometry } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

const FULL = Math.PI * 2;

export function withAlpha(shape: BufferGeometry, alphaOf: (vertex: number) => number): BufferGeometry {
  const vertices = shape.getAttribute("position").count;
  const colors = Array.from({ length: vertices }, (_, vertex) => [1, 1, 1, alphaOf(vertex)]);
  return shape.setAttribute("color", new Float32BufferAttribute(colors.flat(), 4));
}

/** A ring segment with an alpha gradient from the inner to the outer edge. Angles are in radians. */
function band(inner: number, outer: number, from: number, to: number, segments = 56, start = 0, length = FULL) {
  return withAlpha(new RingGeometry(inner, outer, segments, 1, start, length), (i) => (i <= segments ? from : to));
}

/** A circle of radius 1: a glowing outline over a faint fill. */
export const outlineShape = () =>
  mergeGeometries([band(0, 0.6, 0.14, 0.18), band(0.6, 0.9, 0.18, 0.5), band(0.9, 1, 1, 1), band(1, 1.14, 0.4, 0)]);

export const discShape = () => band(0, 1, 1, 1, 48);

export const crossBarShape = () => withAlpha(new PlaneGeometry(1.5, 0.14), () => 1);

/** Merges geometries and lays them flat, so that their angles become bearings on the deck, from +x toward +z. */
const onDeck = (...parts: BufferGeometry[]) => mergeGeometries(parts).rotateX(Math.PI / 2);

/** A ring of radius 1 with a gap, and a glow on its inside that trails behind as it grows. */
export function waveShape(gapAt: number, gap: number): BufferGeometry {
  const arc = (inner: number, outer: number, from: number, to: number) =>
    band(inner, outer, from, to, 72, gapAt + gap / 2, FULL - gap);
  return onDeck(arc(0.72, 0.93, 0, 0.45), arc(0.93, 1, 1, 1), arc(1, 1.03, 0.5, 0));
}

/** A line along a bearing. It extends to the side of greater bearings, or to the other side if `width` is negative. */
function line(inner: number, outer: number, bearing: number, width: number, strength: number): BufferGeometry {
  const strip = new PlaneGeometry(outer - inner, Math.abs(width));
  return withAlpha(strip.translate((inner + outer) / 2, width / 2, 0).rotateZ(bearing), () => strength);
}

/** The area between two bearings and two distances, with lines along its sides. */
export function sectorShape(
  [inner, outer]: readonly [number, number],
  [from, to]: readonly [number, number],
  { lines = 3, width = 0.07 } = {},
): BufferGeometry {
  const area = new RingGeometry(inner, outer, 40, 1, Math.min(from, to), Math.abs(to - from));
  const inward = from < to ? width : -width;
  return onDeck(
    withAlpha(area, () => 1),
    line(inner, outer, from, inward, lines),
    line(inner, outer, to, -inward, lines),
  );
}

/** A vortex with three arms between two radii, and a line around it. */
export function vortexShape(inner: number, outer: number): BufferGeometry {
  const shape = new RingGeometry(inner, outer, 96, 10);
  const vertices = shape.getAttribute("position");
  withAlpha(shape, (vertex) => {
    const [x, y] = [vertices.getX(vertex), vertices.getY(vertex)];
    const out = (Math.hypot(x, y) - inner) / (outer - inner);
    const arm = 0.5 + 0.5 * Math.cos(3 * Math.atan2(y, x) + 7 * out);
    return (0.4 + 2.8 * arm ** 3) * (1 - 0.5 * out);
  });
  return mergeGeometries([shape, band(outer - 0.07, outer, 3, 3, 96)]);
}
