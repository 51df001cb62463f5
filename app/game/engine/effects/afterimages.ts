/** Copies of the pilot's ship made of light, for one that is half out of this world. */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferAttribute,
  BufferGeometry,
  Color,
  type Material,
  type Matrix4,
  Mesh,
  type Object3D,
  ShaderMaterial,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { stage } from "../../core/state/stage";
import { BodyBatch } from "./body-batch";
import { fx } from "./timed-effects";

const VERTEX = /* glsl */ `
  varying vec3 vNormal;
  varying vec3 vView;
  varying vec3 vLight;

  void main() {
    mat4 view = modelViewMatrix * instanceMatrix;
    vec4 place = view * vec4(position, 1.0);
    vNormal = mat3(view) * normal;
    vView = -place.xyz;
    vLight = vec3(1.0);
    #ifdef USE_INSTANCING_COLOR
      vLight = instanceColor;
    #endif
    gl_Position = projectionMatrix * place;
  }
`;

const FRAGMENT = /* glsl */ `
  varying vec3 vNormal;
  varying vec3 vView;
  varying vec3 vLight;

  void main() {
    float rim = 1.0 - abs(dot(normalize(vNormal), normalize(vView)));
    gl_FragColor = vec4(vLight * (0.22 + 1.5 * rim * rim), 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
  }
`;

const light = new ShaderMaterial({
  vertexShader: VERTEX,
  fragmentShader: FRAGMENT,
  transparent: true,
  depthWrite: false,
  blending: AdditiveBlending,
});

// Any solid shape has the shader made that a hull's will need.
const afterimages = new BodyBatch("afterimages", new BoxGeometry(), light, 16);

/** The hull that the pilot's ship wears, and the shape that was made of it. */
let shapeOf: Object3D | undefined;

const hullOf = (ship: Object3D) => ship.children.find(({ userData }) => userData.hdShip) ?? ship;

function placeOf(hull: Object3D): Matrix4 {
  hull.updateWorldMatrix(true, false);
  return hull.matrixWorld;
}

/** Merges the parts of a hull that can be seen and are `meant` into one shape, in the hull's own frame. */
export function shapeOfParts(hull: Object3D, meant: (part: Mesh<BufferGeometry, Material>) => boolean): BufferGeometry {
  const toHull = placeOf(hull).clone().invert();
  const parts: BufferGeometry[] = [];
  hull.traverseVisible((node) => {
    if (!(node instanceof Mesh) || "isInstancedMesh" in node || !meant(node)) return;
    const { index, attributes } = node.geometry;
    const part = new BufferGeometry();
    for (const name of ["position", "normal"]) part.setAttribute(name, (attributes[name] as BufferAttribute).clone());
    part.setIndex(index ?? [...Array(attributes.position.count).keys()]);
    node.updateWorldMatrix(true, false);
    parts.push(part.applyMatrix4(toHull.clone().multiply(node.matrixWorld)));
  });
  return mergeGeometries(parts);
}

/** Makes the shape of a hull, once for each ship that is built. */
function takeShape(hull: Object3D): void {
  if (hull === shapeOf) return;
  shapeOf = hull;
  afterimages.reshape(shapeOfParts(hull, ({ material }) => material.blending !== AdditiveBlending));
}

const tint = new Color();

function show(place: Matrix4, color: number, opacity: number): void {
  afterimages.write(place, tint.set(color).convertSRGBToLinear().multiplyScalar(opacity));
}

/** Draws the hull as light in the next picture, where it is. */
export function shimmer(color: number, opacity: number): void {
  const hull = hullOf(stage.player);
  takeShape(hull);
  show(placeOf(hull), color, opacity);
}

/** Leaves an image where the hull is now; it fades within so many ms. */
export function leaveAfterimage(color: number, opacity: number, ms: number): void {
  const hull = hullOf(stage.player);
  takeShape(hull);
  const place = placeOf(hull).clone();
  fx(ms, (t) => show(place, color, opacity * (1 - t)));
}
