/** Geometries that several kinds share. */
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  EdgesGeometry,
  IcosahedronGeometry,
  RingGeometry,
  Vector3,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

export const shell = () => new IcosahedronGeometry(1, 2);
export const flatRing = () => new RingGeometry(0.86, 1, 48).rotateX(-Math.PI / 2);
/** A tube from 0 to 1 on the z axis. */
export const beam = () => new CylinderGeometry(1, 1, 1, 10, 1, true).rotateX(Math.PI / 2).translate(0, 0, 0.5);

/** The edges of an icosphere as thin bars. WebGL lines would always be one pixel wide. */
export function cage(): BufferGeometry {
  const vertices = new EdgesGeometry(new IcosahedronGeometry(1, 1), 0).getAttribute("position");
  const bars: BufferGeometry[] = [];
  const [from, to] = [new Vector3(), new Vector3()];
  for (let i = 0; i < vertices.count; i += 2) {
    from.fromBufferAttribute(vertices, i);
    to.fromBufferAttribute(vertices, i + 1);
    const bar = new BoxGeometry(0.018, 0.018, from.distanceTo(to));
    const middle = from.clone().add(to).divideScalar(2);
    bars.push(bar.lookAt(to.clone().sub(from)).translate(middle.x, middle.y, middle.z));
  }
  return mergeGeometries(bars);
}
