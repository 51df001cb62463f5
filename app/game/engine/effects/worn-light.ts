/** Parts of light that something wears and that fade by themselves. Shapes are shared; each part is freed with its wearer. */
import {
  AdditiveBlending,
  type BufferGeometry,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Sprite,
  SpriteMaterial,
} from "three";
import { lightOf } from "../../core/scene/light-colour";
import { getGlowTexture, getProjectileFxGeometry } from "./shared-looks";

/** Whoever points through light means what is behind it. */
const letPass = () => {};

const additive = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;

/** A part that shines in a colour; all that ask for a shape by one name share it. */
export function wearLight(
  wearer: Object3D,
  name: string,
  build: () => BufferGeometry,
  color: number,
  opacity: number,
): Mesh<BufferGeometry, MeshBasicMaterial> {
  const material = new MeshBasicMaterial({ color: lightOf(color), opacity, ...additive });
  const part = new Mesh(getProjectileFxGeometry(name, build), material);
  part.raycast = letPass;
  wearer.add(part);
  return part;
}

/** A glow is white-hot in its middle: at full strength it would hide its wearer. */
export const GLOW = 0.5;

/** A soft round glow that always faces the camera. */
export function wearGlow(wearer: Object3D, color: number, opacity: number, size: number): Sprite {
  const sprite = new Sprite(new SpriteMaterial({ map: getGlowTexture(), color, opacity: GLOW * opacity, ...additive }));
  sprite.scale.setScalar(size);
  sprite.raycast = letPass;
  wearer.add(sprite);
  return sprite;
}
