/**
 * The luminous lines of the deck as one flat shape: the seam at its edge with
 * the light that it throws inwards, the landing emblem and two faint rings.
 * Each corner carries its strength; the material gives the sector's colour.
 */
import { BufferGeometry, Float32BufferAttribute } from "three";
import { DECK_SEAMS } from "./deck-painting";

const TURN = Math.PI * 2;

export function shapeDeckLights(radius: number, segments: number): BufferGeometry {
  const places: number[] = [];
  const strengths: number[] = [];

  /** A ring from an inner to an outer radius, each edge as bright as said; few corners make a polygon. */
  const ring = (inner: number, outer: number, atInner: number, atOuter: number, corners = segments, turned = 0) => {
    for (let i = 0; i < corners; i++) {
      const [a, b] = [turned + (i / corners) * TURN, turned + ((i + 1) / corners) * TURN];
      const corner = (angle: number, r: number, strength: number) => {
        places.push(Math.cos(angle) * r, 0, Math.sin(angle) * r);
        strengths.push(strength, strength, strength);
      };
      corner(a, inner, atInner);
      corner(b, outer, atOuter);
      corner(a, outer, atOuter);
      corner(a, inner, atInner);
      corner(b, inner, atInner);
      corner(b, outer, atOuter);
    }
  };

  /** Small square lamps evenly round a circle. */
  const lamps = (distance: number, count: number, half: number) => {
    for (let i = 0; i < count; i++) {
      const angle = ((i + 0.5) / count) * TURN;
      const [x, z] = [Math.cos(angle) * distance, Math.sin(angle) * distance];
      places.push(x - half, 0, z - half, x - half, 0, z + half, x + half, 0, z - half);
      places.push(x + half, 0, z - half, x - half, 0, z + half, x + half, 0, z + half);
      for (let corner = 0; corner < 18; corner++) strengths.push(0.8);
    }
  };

  ring(radius - 0.05, radius + 0.05, 1, 1);
  ring(radius - 0.3, radius - 0.05, 0.12, 0.4);
  ring(radius - 1.1, radius - 0.3, 0, 0.12);
  ring(radius * DECK_SEAMS[3] - 0.02, radius * DECK_SEAMS[3] + 0.02, 0.3, 0.3);
  ring(radius * DECK_SEAMS[1] - 0.016, radius * DECK_SEAMS[1] + 0.016, 0.24, 0.24);
  ring(0.15 * radius - 0.045, 0.15 * radius, 0.4, 0.4, 6, TURN / 12);
  ring(0.12 * radius - 0.02, 0.12 * radius, 0.3, 0.3, 6, TURN / 12);
  ring(0, 0.17 * radius, 0.16, 0);

  lamps(radius * DECK_SEAMS[3] + 0.2, 48, 0.055);
  lamps(radius * DECK_SEAMS[1] + 0.2, 24, 0.045);

  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(places, 3));
  geometry.setAttribute("color", new Float32BufferAttribute(strengths, 3));
  return geometry;
}
