/** The models of the two mine types: plasma mine and gravity saw. */
import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  ConeGeometry,
  CylinderGeometry,
  Group,
  IcosahedronGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { GROUND_HAZARD_SKINS } from "../../core/tables";
import { getProjectileFxBasicMaterial, getProjectileFxGeometry } from "../../engine/effects/shared-materials";
import { createSpaceKitModelMesh } from "./kit-model";

export type MineType = "plasmaMine" | "gravitySaw";

/** Stored as `mine` in the user data of a mine's mesh. */
export interface MineLook {
  /** The material of its lights. They pulse, and brighter once the mine is armed. */
  glow: MeshBasicMaterial;
}

const QUARTER = Math.PI / 2;

const hoop = (radius: number, tube: number, round: number) => () =>
  new TorusGeometry(radius, tube, 8, round).rotateX(QUARTER);
const joined = (...parts: BufferGeometry[]) => mergeGeometries(parts) as BufferGeometry;

/** Two rings, an antenna and a beacon. */
const plasmaLights = () =>
  joined(
    hoop(0.58, 0.026, 48)().translate(0, 0.1, 0),
    hoop(0.38, 0.018, 36)().translate(0, 0.24, 0),
    new CylinderGeometry(0.025, 0.018, 0.42, 8).translate(0, 0.5, 0),
    new SphereGeometry(0.08, 12, 8).translate(0, 0.72, 0),
  );
/** A ring, and two crossed braces under a cap. */
const sawLights = () =>
  joined(
    hoop(0.62, 0.032, 52)().translate(0, 0.12, 0),
    new BoxGeometry(0.88, 0.045, 0.08).translate(0, 0.22, 0),
    new BoxGeometry(0.88, 0.045, 0.08).rotateY(QUARTER).translate(0, 0.22, 0),
    new ConeGeometry(0.18, 0.34, 12).rotateX(Math.PI).translate(0, 0.55, 0),
  );
const disc = () => new CircleGeometry(1, 42).rotateX(-QUARTER);
const aura = () => new SphereGeometry(1, 18, 12);

function shared(name: string, build: () => BufferGeometry, material: MeshBasicMaterial, height = 0, radius = 1): Mesh {
  const mesh = new Mesh(getProjectileFxGeometry(name, build), material);
  mesh.position.y = height;
  mesh.scale.setScalar(radius);
  return mesh;
}

export function createMineLook(type: MineType, color: number): Group {
  const isSaw = type === "gravitySaw";
  // Normal blending: additive light would lose its colour over a bright deck.
  const painted = (opacity: number) =>
    new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false, toneMapped: false });
  const glow = painted(1);

  // The dark disc with a white edge is visible on any deck, also without telling red from blue.
  const reach = isSaw ? 0.98 : 0.8;
  const shade = new MeshBasicMaterial({ color: 0, opacity: 0.5, transparent: true, depthWrite: false });
  const dark = shared("mineDisc", disc, shade, -0.03, reach);
  dark.renderOrder = DRAW_ORDER.deck; // above the coloured disc it would darken it

  const haze = shared("mineAura", aura, painted(0.16), 0.16, isSaw ? 0.48 : 0.42);
  haze.scale.multiply({ x: 1.25, y: 0.42, z: 1.25 });
  const group = new Group().add(
    dark,
    shared("mineDisc", disc, getProjectileFxBasicMaterial(color, 0.3), -0.025, reach),
    shared("mineEdge", hoop(1, 0.025, 48), getProjectileFxBasicMaterial(0xffffff), -0.02, reach),
    haze,
    createCore(type, color),
    isSaw ? shared("sawLights", sawLights, glow) : shared("plasmaLights", plasmaLights, glow),
  );
  group.userData.mine = { glow } satisfies MineLook;
  return group;
}

const ball = () => getProjectileFxGeometry("mineCore", () => new IcosahedronGeometry(0.34, 1));

function createCore(type: MineType, color: number): Mesh {
  const isSaw = type === "gravitySaw";
  const { hull: paint, scale } = GROUND_HAZARD_SKINS[type];
  const hull = new MeshStandardMaterial({
    color: paint,
    metalness: 0.82,
    roughness: 0.35,
    emissive: color,
    emissiveIntensity: 0.14,
  });
  const core = createSpaceKitModelMesh(isSaw ? "machineGenerator" : "machineWireless", hull, scale);
  const body = core ?? new Mesh(ball(), hull);
  body.castShadow = false; // its shadow would fall on the dark disc
  body.position.y = isSaw ? 0.18 : 0.14;
  body.scale.multiplyScalar(isSaw ? 0.6 : 0.72);
  return body;
}
