/** The shape of a meteor's rock: a chipped, cratered lump of about unit radius. Each seed gives another one. */
import { type BufferGeometry, IcosahedronGeometry, Vector3 } from "three";
import { mergeVertices } from "three/examples/jsm/utils/BufferGeometryUtils.js";

/** Repeatable chance, so that a shape is always the same. */
function chanceOf(seed: number): () => number {
  let state = seed * 747796405 + 2891336453;
  return () => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0;
    return ((state ^ (state >>> 13)) >>> 0) / 4294967296;
  };
}

interface Feature {
  /** Unit vector from the rock's middle. */
  at: Vector3;
  size: number;
}

export function createRockGeometry(seed: number, detail = 9): BufferGeometry {
  const chance = chanceOf(seed);
  const anywhere = () => new Vector3(chance() - 0.5, chance() - 0.5, chance() - 0.5).normalize();
  const features = (count: number, least: number, most: number): Feature[] =>
    Array.from({ length: count }, () => ({ at: anywhere(), size: least + chance() * (most - least) }));
  // Chips cut the ball flat at a distance from its middle, craters press it in, lumps push it out.
  const chips = features(9, 0.72, 0.9);
  const craters = features(7, 0.2, 0.42);
  const lumps = features(10, 0.25, 0.6);

  const ball = new IcosahedronGeometry(1, detail);
  ball.deleteAttribute("normal");
  ball.deleteAttribute("uv");
  const geometry = mergeVertices(ball);
  const positions = geometry.getAttribute("position");
  const point = new Vector3();
  for (let i = 0; i < positions.count; i++) {
    point.fromBufferAttribute(positions, i).normalize();
    let radius = 1;
    for (const { at, size } of lumps) radius += 0.14 * Math.exp((point.dot(at) - 1) / (size * size * 0.5)) - 0.01;
    for (const { at, size } of chips) radius = Math.min(radius, size / Math.max(0.2, point.dot(at)));
    for (const { at, size } of craters) {
      const away = Math.acos(Math.min(1, point.dot(at))) / size;
      // A bowl with a raised rim.
      if (away < 1.4) radius += size * (away < 1 ? 0.32 * (away * away - 0.85) : 0.12 * (1.4 - away));
    }
    positions.setXYZ(i, point.x * radius, point.y * radius, point.z * radius);
  }
  geometry.computeVertexNormals();
  geometry.computeBoundingSphere();
  return geometry;
}
