/** Tools of everything that is painted at run time: canvases, textures, colours. */
import { CanvasTexture, RepeatWrapping, SRGBColorSpace } from "three";
import { stage } from "../../core/state/stage";
import { keepAlive } from "./shared-marks";

export type Pen = CanvasRenderingContext2D;

export function openCanvas(width: number, height: number): Pen {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("This browser gives no canvas to paint on.");
  return pen;
}

/**
 * A painted picture's light in a shader. Textures marked as sRGB give it by themselves, but without a graphics card that
 * costs eight conversions for a pixel instead of one.
 */
export const LIGHT_OF_PAINT = /* glsl */ `
  vec3 lightOfPaint(vec3 paint) {
    return paint * (paint * (paint * 0.305306011 + 0.682171111) + 0.012522878);
  }
`;

interface TextureOptions {
  /** For pictures that are seen at a slant. */
  anisotropy?: number;
  /** How often the picture repeats across and up; without it the edges clamp. */
  repeat?: readonly [number, number];
  /** Values that are measures, not colours. */
  data?: boolean;
}

/** Turns a painted canvas into a texture that lives as long as the page. */
export function finishTexture(pen: Pen, { anisotropy = 1, repeat, data }: TextureOptions = {}): CanvasTexture {
  const texture = keepAlive(new CanvasTexture(pen.canvas));
  texture.anisotropy = anisotropy;
  if (!data) texture.colorSpace = SRGBColorSpace;
  if (repeat) {
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.repeat.set(...repeat);
  }
  return texture;
}

/** A picture under a name, painted when it is first wanted. */
export function paintedOnce(key: string, paint: () => CanvasTexture): CanvasTexture {
  stage.textureCache[key] ??= paint();
  return stage.textureCache[key] as CanvasTexture;
}

/** A colour t of the way from one to another, channel by channel. */
export function blendHexColors(from: number, to: number, t = 0.5): number {
  const mix = (shift: number) => {
    const [a, b] = [(from >> shift) & 255, (to >> shift) & 255];
    return Math.trunc(a + (b - a) * t) << shift;
  };
  return mix(16) | mix(8) | mix(0);
}
