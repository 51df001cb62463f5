/** Building blocks for the visible upgrades and engine looks on a hull: meshes and glows in the engines' colour. */
import { type BufferGeometry, type Group, Mesh, type MeshStandardMaterial, type Sprite, TorusGeometry } from "three";
import { linearHex } from "../../core/scene/linear-colour";
import { attachGlowSprite } from "../../engine/effects/attached-glows";
import { keepAlive } from "../../engine/scene/shared-resources";
import { lazy } from "./lazy";
import type { PartSurface } from "./merged-parts";
import type { ShipTemplate } from "./ship-template";

/** Updates an attachment's animation; `seconds` is the total time so far. */
export type Animate = (seconds: number) => void;

/** What an attachment needs to be built. Lengths are in the hull's local space. */
export interface AttachmentContext {
  template: ShipTemplate;
  width: number;
  height: number;
  length: number;
  /** The longer of width and length. */
  unit: number;
  /** Collects all parts that don't move; they are merged into one mesh. */
  staticParts: (readonly [shape: BufferGeometry, surface: PartSurface])[];
  group: Group;
  /** Shared by everything except glows. Its accents have the colour of the engines. */
  material: MeshStandardMaterial;
  /** The engines' colour. */
  accent: number;
  /** Whether the ship has all of its upgrades. */
  isComplete: boolean;
}

/** A thin horizontal ring with radius 1. */
export const haloRing = lazy(() => keepAlive(new TorusGeometry(1, 0.025, 6, 64).rotateX(Math.PI / 2)));

export function addGlow(parent: Group, { accent }: AttachmentContext, opacity: number, size: number): Sprite {
  const glow = attachGlowSprite(parent, linearHex(accent), opacity, size);
  Object.assign(glow.userData, { dvFx: true, shipColorPart: "trail", hdOriginalColor: accent });
  return glow;
}

export function createMesh(shape: BufferGeometry, { material, accent }: AttachmentContext, name: string): Mesh {
  const mesh = new Mesh(shape, material);
  mesh.name = name;
  Object.assign(mesh.userData, { shipColorPart: "trail", hdOriginalColor: accent });
  return mesh;
}
