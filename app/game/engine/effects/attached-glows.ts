/**
 * Glowing meshes and sprites attached to a meteor or ship. Each has its own material, so it can fade on its own, and is
 * disposed with its parent. Geometries are shared.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Sprite,
  SpriteMaterial,
} from "three";
import { linearColor } from "../../core/scene/linear-colour";
import { getGlowTexture, getProjectileFxGeometry } from "./shared-materials";

/** Pointer picking ignores glows and hits what is behind them. */
const ignoreRaycast = () => {};

const additive = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;

/** Attaches a glowing mesh. `build` creates its geometry, which all meshes with this `name` share. */
export function attachGlowMesh(
  parent: Object3D,
  name: string,
  build: () => BufferGeometry,
  color: number,
  opacity: number,
): Mesh<BufferGeometry, MeshBasicMaterial> {
  const material = new MeshBasicMaterial({ color: linearColor(color), opacity, ...additive });
  const part = new Mesh(getProjectileFxGeometry(name, build), material);
  part.raycast = ignoreRaycast;
  parent.add(part);
  return part;
}

/** Maximum opacity of glow sprites: their white-hot centre would hide the parent. */
export const GLOW_OPACITY = 0.5;

/** Attaches a soft round glow that faces the camera. */
export function attachGlowSprite(parent: Object3D, color: number, opacity: number, size: number): Sprite {
  const sprite = new Sprite(
    new SpriteMaterial({ map: getGlowTexture(), color, opacity: GLOW_OPACITY * opacity, ...additive }),
  );
  sprite.scale.setScalar(size);
  sprite.raycast = ignoreRaycast;
  parent.add(sprite);
  return sprite;
}
