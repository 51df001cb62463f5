/** What the parts that a pilot adds to a hull are made of: shapes in its engines' colour, and glows. */
import { type BufferGeometry, type Group, Mesh, type MeshStandardMaterial, type Sprite, TorusGeometry } from "three";
import { lightHex } from "../../core/scene/light-colour";
import { wearGlow } from "../../engine/effects/worn-light";
import { keepAlive } from "../../engine/scene/shared-marks";
import type { Coat } from "./coat";
import { once } from "./flame-looks";
import type { ShipTemplate } from "./ship-template";

export type Move = (seconds: number) => void;
type Piece = readonly [shape: BufferGeometry, coat: Coat];

/** What a part is built with. Lengths are those of the hull's own frame. */
export interface Build {
  template: ShipTemplate;
  width: number;
  height: number;
  length: number;
  /** The longer of width and length. */
  unit: number;
  /** All that stands still, to become one shape. */
  still: Piece[];
  group: Group;
  /** Of everything but glows; its accents take the colour of the engines. */
  material: MeshStandardMaterial;
  accent: number;
  isComplete: boolean;
}

/** A thin ring that lies round a ship. */
export const halo = once(() => keepAlive(new TorusGeometry(1, 0.025, 6, 64).rotateX(Math.PI / 2)));

export function glowOn(wearer: Group, { accent }: Build, opacity: number, size: number): Sprite {
  const glow = wearGlow(wearer, lightHex(accent), opacity, size);
  Object.assign(glow.userData, { dvFx: true, shipColorPart: "trail", hdOriginalColor: accent });
  return glow;
}

export function solid(shape: BufferGeometry, { material, accent }: Build, name: string): Mesh {
  const mesh = new Mesh(shape, material);
  mesh.name = name;
  Object.assign(mesh.userData, { shipColorPart: "trail", hdOriginalColor: accent });
  return mesh;
}
