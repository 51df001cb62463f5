/**
 * Builds the glowing lines of the deck as one flat geometry: the edge with its glow, the landing emblem, two faint
 * rings and small lamps. The vertex colours hold the brightness; the material provides the sector's colour.
 */
import { BufferGeometry, Float32BufferAttribute } from "three";
import { DECK_SEAMS } from "./deck-painting";

const FULL_CIRCLE = Math.PI * 2;

export function buildDeckLights(radius: number, segments: number): BufferGeometry {
  const positions: number[] = [];
  const brightness: number[] = [];

  /** Adds a ring with the given brightness at its inner and outer edge. With few corners it is a polygon. */
  const ring = (inner: number, outer: number, atInner: number, atOuter: number, corners = segments, rotation = 0) => {
    for (let i = 0; i < corners; i++) {
      const [a, b] = [rotation + (i / corners) * FULL_CIRCLE, rotation + ((i + 1) / corners) * FULL_CIRCLE];
      const corner = (angle: number, r: number, strength: number) => {
        positions.push(Math.cos(angle) * r, 0, Math.sin(angle) * r);
        brightness.push(strength, strength, strength);
      };
      corner(a, inner, atInner);
      corner(b, outer, atOuter);
      corner(a, outer, atOuter);
      corner(a, inner, atInner);
      corner(b, inner, atInner);
      corner(b, outer, atOuter);
    }
  };

  /** Adds small square lamps around a circle. */
  const lamps = (distance: number, count: number, half: number) => {
    for (let i = 0; i < count; i++) {
      const angle = ((i + 0.5) / count) * FULL_CIRCLE;
      const [x, z] = [Math.cos(angle) * distance, Math.sin(angle) * distance];
      positions.push(x - half, 0, z - half, x - half, 0, z + half, x + half, 0, z - half);
      positions.push(x + half, 0, z - half, x - half, 0, z + half, x + half, 0, z + half);
      for (let corner = 0; corner < 18; corner++) brightness.push(0.8);
    }
  };

  ring(radius - 0.05, radius + 0.05, 1, 1);
  ring(radius - 0.3, radius - 0.05, 0.12, 0.4);
  ring(radius - 1.1, radius - 0.3, 0, 0.12);
  ring(radius * DECK_SEAMS[3] - 0.02, radius * DECK_SEAMS[3] + 0.02, 0.3, 0.3);
  ring(radius * DECK_SEAMS[1] - 0.016, radius * DECK_SEAMS[1] + 0.016, 0.24, 0.24);
  ring(0.15 * radius - 0.045, 0.15 * radius, 0.4, 0.4, 6, FULL_CIRCLE / 12);
  ring(0.12 * radius - 0.02, 0.12 * radius, 0.3, 0.3, 6, FULL_CIRCLE / 12);
  ring(0, 0.17 * radius, 0.16, 0);

  lamps(radius * DECK_SEAMS[3] + 0.2, 48, 0.055);
  lamps(radius * DECK_SEAMS[1] + 0.2, 24, 0.045);

  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setAttribute("color", new Float32BufferAttribute(brightness, 3));
  return geometry;
}
