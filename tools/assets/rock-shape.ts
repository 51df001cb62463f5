/** Generates a rock: a sphere with dents, craters and a rough surface. The same seed always gives the same rock. */
import { type BufferGeometry, IcosahedronGeometry, Vector3 } from "three";
import { mergeVertices } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { paintingRandom } from "../../app/game/core/values/random.ts";

export interface RockOptions {
  seed: number;
  /** Subdivisions of the initial icosahedron. */
  detail: number;
  /** Length, height and depth. */
  size?: readonly [number, number, number];
  craters?: number;
}

export function shapeRock({ seed, detail, size = [1, 1, 1], craters = 5 }: RockOptions): BufferGeometry {
  const draw = paintingRandom(seed);
  const direction = () => new Vector3(draw() - 0.5, draw() - 0.5, draw() - 0.5).normalize();
  const waves = Array.from({ length: 9 }, (_, i) => ({ along: direction(), rate: 1.5 + i * 0.9, phase: draw() * 7 }));
  const pits = Array.from({ length: craters }, () => ({ at: direction(), reach: 0.25 + 0.35 * draw() }));

  const ball = new IcosahedronGeometry(1, detail);
  ball.deleteAttribute("uv").deleteAttribute("normal");
  const rock = mergeVertices(ball);
  const position = rock.getAttribute("position");
  const place = new Vector3();
  for (let i = 0; i < position.count; i++) {
    place.fromBufferAttribute(position, i).normalize();
    let radius = 1;
    for (const { along, rate, phase } of waves) radius += (0.13 / rate) * Math.sin(place.dot(along) * rate * 3 + phase);
    for (const { at, reach } of pits) {
      const near = place.distanceTo(at) / reach;
      // A bowl with a raised rim.
      if (near < 1.35) radius += near < 1 ? 0.16 * reach * (2 * near * near - 1.6) : 0.06 * reach * (1.35 - near);
    }
    radius += 0.035 * (draw() - 0.5);
    place.multiplyScalar(radius);
    position.setXYZ(i, place.x * size[0], place.y * size[1], place.z * size[2]);
  }
  return rock;
}
