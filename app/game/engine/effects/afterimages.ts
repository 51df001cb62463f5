/** Ghost copies of the player's ship, for the phase shift ability. */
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
import { MeshBatch } from "./mesh-batch";
import { startEffect } from "./timed-effects";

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

const material = new ShaderMaterial({
  vertexShader: VERTEX,
  fragmentShader: FRAGMENT,
  transparent: true,
  depthWrite: false,
  blending: AdditiveBlending,
});

// The box is a placeholder: drawing it once compiles the shader before the first ability.
const afterimages = new MeshBatch("afterimages", new BoxGeometry(), material, 16);

/** The hull whose geometry the batch currently has. */
let currentHull: Object3D | undefined;

const hullOf = (ship: Object3D) => ship.children.find(({ userData }) => userData.hdShip) ?? ship;

function worldMatrixOf(hull: Object3D): Matrix4 {
  hull.updateWorldMatrix(true, false);
  return hull.matrixWorld;
}

/** Merges the visible meshes of a hull that pass the filter into one geometry, in the hull's local space. */
export function mergeMeshes(
  hull: Object3D,
  isIncluded: (part: Mesh<BufferGeometry, Material>) => boolean,
): BufferGeometry {
  const toHull = worldMatrixOf(hull).clone().invert();
  const parts: BufferGeometry[] = [];
  hull.traverseVisible((node) => {
    if (!(node instanceof Mesh) || "isInstancedMesh" in node || !isIncluded(node)) return;
    const { index, attributes } = node.geometry;
    const part = new BufferGeometry();
    for (const name of ["position", "normal"]) part.setAttribute(name, (attributes[name] as BufferAttribute).clone());
    part.setIndex(index ?? [...Array(attributes.position.count).keys()]);
    node.updateWorldMatrix(true, false);
    parts.push(part.applyMatrix4(toHull.clone().multiply(node.matrixWorld)));
  });
  return mergeGeometries(parts);
}

/** Gives the batch the hull's geometry; merged only once for each ship that is built. */
function useHull(hull: Object3D): void {
  if (hull === currentHull) return;
  currentHull = hull;
  afterimages.setGeometry(mergeMeshes(hull, ({ material }) => material.blending !== AdditiveBlending));
}

const tint = new Color();

function drawGhost(matrix: Matrix4, color: number, opacity: number): void {
  afterimages.write(matrix, tint.set(color).convertSRGBToLinear().multiplyScalar(opacity));
}

/** Draws a ghost over the ship in the next frame. */
export function drawAfterimage(color: number, opacity: number): void {
  const hull = hullOf(stage.player);
  useHull(hull);
  drawGhost(worldMatrixOf(hull), color, opacity);
}

/** Leaves a ghost at the ship's current position that fades out over `ms`. */
export function leaveAfterimage(color: number, opacity: number, ms: number): void {
  const hull = hullOf(stage.player);
  useHull(hull);
  const matrix = worldMatrixOf(hull).clone();
  startEffect(ms, (t) => drawGhost(matrix, color, opacity * (1 - t)));
}
