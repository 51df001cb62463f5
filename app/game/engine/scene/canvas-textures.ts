/** Helpers for textures that are painted on a canvas at run time. */
import {
  CanvasTexture,
  LinearMipmapNearestFilter,
  RepeatWrapping,
  SRGBColorSpace,
  type Texture,
  type WebGLProgramParametersWithUniforms,
} from "three";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { stage } from "../../core/state/stage";
import { keepAlive } from "./shared-resources";

export type Pen = CanvasRenderingContext2D;

export function createCanvas(width: number, height: number): Pen {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("This browser has no 2D canvas.");
  return pen;
}

/**
 * GLSL conversion of a texture colour from sRGB to linear. The GPU does this by itself for textures marked as sRGB, but
 * a software renderer then converts eight samples per pixel instead of one result.
 */
export const SRGB_TO_LINEAR = /* glsl */ `
  vec3 lightOfPaint(vec3 paint) {
    return paint * (paint * (paint * 0.305306011 + 0.682171111) + 0.012522878);
  }
`;

/** Converts the colour map of a material. The texture must be loaded as data. */
export function convertPaint(shader: WebGLProgramParametersWithUniforms): void {
  shader.fragmentShader = shader.fragmentShader
    .replace("#include <common>", `#include <common>\n${SRGB_TO_LINEAR}`)
    .replace(
      "#include <map_fragment>",
      "#ifdef USE_MAP\ndiffuseColor.rgb *= lightOfPaint(texture2D(map, vMapUv).rgb);\n#endif",
    );
}

/** Sets how a texture is filtered. Without a graphics card, each additional sample is expensive, so it gets fewer. */
export function limitSamples(texture: Texture, anisotropy: number): void {
  texture.anisotropy = usesSoftwareRendering() ? 1 : anisotropy;
  if (usesSoftwareRendering()) texture.minFilter = LinearMipmapNearestFilter;
}

interface TextureOptions {
  /** For surfaces seen at a flat angle. */
  anisotropy?: number;
  /** Horizontal and vertical repeats; clamped to the edge if missing. */
  repeat?: readonly [number, number];
  /** The texture holds data instead of sRGB colours. */
  data?: boolean;
  /** A fine pattern on a small surface, which would blur without all its samples. */
  fine?: boolean;
}

/** Turns a painted canvas into a texture that is never disposed. */
export function toTexture(pen: Pen, { anisotropy = 1, repeat, data, fine }: TextureOptions = {}): CanvasTexture {
  const texture = keepAlive(new CanvasTexture(pen.canvas));
  if (fine) texture.anisotropy = anisotropy;
  else limitSamples(texture, anisotropy);
  if (!data) texture.colorSpace = SRGBColorSpace;
  if (repeat) {
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.repeat.set(...repeat);
  }
  return texture;
}

/** Returns the cached texture for a key, painting it on first use. */
export function cachedTexture(key: string, paint: () => CanvasTexture): CanvasTexture {
  stage.textureCache[key] ??= paint();
  return stage.textureCache[key] as CanvasTexture;
}

/** Interpolates linearly between two colours. */
export function blendHexColors(from: number, to: number, t = 0.5): number {
  const mix = (shift: number) => {
    const [a, b] = [(from >> shift) & 255, (to >> shift) & 255];
    return Math.trunc(a + (b - a) * t) << shift;
  };
  return mix(16) | mix(8) | mix(0);
}
