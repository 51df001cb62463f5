/** The two mines: a plasma mine that listens with turning rings, and a gravity saw that grinds in its field. */
import {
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
import { ops } from "../core/operations";
import { GROUND_HAZARD_SKINS } from "../core/tables";

export type MineType = "plasmaMine" | "gravitySaw";

/** The moving parts of a mine, under `mine` in its mesh's user data. */
export interface MineLook {
  /** Parts that turn in their own plane. */
  spinning: Mesh[];
  /** What shines on the mine; it pulses, brighter once the mine is armed. */
  glow: MeshBasicMaterial;
}

const flat = (geometry: BufferGeometry) => geometry.rotateX(-Math.PI / 2);

/** A flat ring in pieces, so that its turning shows. */
function brokenRing(radius: number, tube: number, pieces: number, share: number): BufferGeometry {
  const arc = (Math.PI * 2) / pieces;
  const parts = Array.from({ length: pieces }, (_, i) =>
    new TorusGeometry(radius, tube, 8, 16, arc * share).rotateZ(i * arc),
  );
  return flat(mergeGeometries(parts) as BufferGeometry);
}

/** A flat ring with teeth. */
function sawBlade(radius: number, teeth: number): BufferGeometry {
  const parts: BufferGeometry[] = [new TorusGeometry(radius, 0.032, 8, 52)];
  for (let i = 0; i < teeth; i++) {
    const tooth = new ConeGeometry(0.07, 0.24, 3).rotateZ(-0.7).translate(0, radius + 0.08, 0);
    parts.push(tooth.rotateZ((i / teeth) * Math.PI * 2));
  }
  return flat(mergeGeometries(parts) as BufferGeometry);
}

/** Mast and beacon. */
const mast = () =>
  mergeGeometries([
    new CylinderGeometry(0.018, 0.025, 0.42, 8).translate(0, 0.5, 0),
    new SphereGeometry(0.08, 12, 8).translate(0, 0.72, 0),
  ]) as BufferGeometry;
const cap = () => new ConeGeometry(0.18, 0.34, 12).rotateX(Math.PI).translate(0, 0.55, 0);

function shared(name: string, build: () => BufferGeometry, material: MeshBasicMaterial, height: number): Mesh {
  const mesh = new Mesh(ops.getProjectileFxGeometry(name, build), material);
  mesh.position.y = height;
  return mesh;
}

export function createMineLook(type: MineType, color: number): Group {
  const isSaw = type === "gravitySaw";
  const skin = GROUND_HAZARD_SKINS[type];
  // Paint, not light: it must keep its colour over a bright deck.
  const glow = new MeshBasicMaterial({ color, transparent: true, depthWrite: false, toneMapped: false });
  const spinning = isSaw
    ? [shared("mineBlade", () => sawBlade(0.62, 9), glow, 0.14)]
    : [
        shared("mineRing", () => brokenRing(0.58, 0.034, 3, 0.74), glow, 0.1),
        shared("mineScanner", () => brokenRing(0.4, 0.022, 2, 0.6), glow, 0.26),
      ];
  const disc = shared(
    "mineDisc",
    () => flat(new CircleGeometry(1, 42)),
    ops.getProjectileFxBasicMaterial(color, 0.3),
    -0.025,
  );
  disc.scale.setScalar(isSaw ? 0.98 : 0.8);

  const group = new Group().add(disc, ...spinning, createCore(type, skin, color));
  group.add(isSaw ? shared("mineCap", cap, glow, 0) : shared("mineMast", mast, glow, 0));
  group.userData.mine = { spinning, glow } satisfies MineLook;
  return group;
}

const ball = () => ops.getProjectileFxGeometry("mineCore", () => new IcosahedronGeometry(0.34, 1));

function createCore(type: MineType, skin: (typeof GROUND_HAZARD_SKINS)[MineType], color: number): Mesh {
  const isSaw = type === "gravitySaw";
  const hull = new MeshStandardMaterial({
    color: skin.hull,
    metalness: 0.82,
    roughness: 0.35,
    emissive: color,
    emissiveIntensity: 0.14,
  });
  const model = isSaw ? "machineGenerator" : "machineWireless";
  const core = ops.createSpaceKitModelMesh(model, hull, skin.scale) ?? new Mesh(ball(), hull);
  core.position.y = isSaw ? 0.18 : 0.14;
  core.scale.multiplyScalar(isSaw ? 0.6 : 0.72);
  return core;
}
