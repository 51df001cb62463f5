/** The carrier's materials: metal, glowing parts, and lights in the sector's colour. */
import {
  AdditiveBlending,
  type CanvasTexture,
  Color,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  MeshLambertMaterial,
  type MeshLambertMaterialParameters,
  MeshStandardMaterial,
  type SpriteMaterial,
} from "three";
import { cachedTexture, toTexture } from "../../engine/scene/canvas-textures";
import { getQualityNumber, hasSimpleShaders } from "../../engine/scene/quality";
import { paintHullPlates, paintWindows } from "./hull-painting";

/** Level of detail and shared materials of one build of the carrier. */
export interface CarrierKit {
  /** Whether graphics quality is low: fewer parts and no reflections. */
  low: boolean;
  /** Segments of a full circle. */
  segments: number;
  /** Textures of armour plates with lit windows. */
  windowed: { map: CanvasTexture; emissive: number; emissiveMap: CanvasTexture };
  /** Materials that take the sector's colour. They are white until the sector is known. */
  sectorMaterials: (MeshBasicMaterial | SpriteMaterial)[];
}

export function createCarrierKit(): CarrierKit {
  const around = { anisotropy: 4, repeat: [6, 1] } as const;
  return {
    low: hasSimpleShaders(),
    segments: getQualityNumber(72, 96, 96),
    windowed: {
      map: cachedTexture("__hullPlates", () => toTexture(paintHullPlates(), around)),
      emissive: 0xffffff,
      emissiveMap: cachedTexture("__hullWindows", () =>
        toTexture(paintWindows(), { ...around, data: true, fine: true }),
      ),
    },
    sectorMaterials: [],
  };
}

/** Makes the low-quality metal less blue, as the white highlights do on the polished one. */
const HIGHLIGHT_TINT = new Color(1.36, 1.09, 0.82);

/** Creates polished metal, or on low quality a matt material of similar brightness. */
export function metal(
  { low }: CarrierKit,
  color: number,
  roughness: number,
  metalness: number,
  more: MeshLambertMaterialParameters = {},
): MeshStandardMaterial | MeshLambertMaterial {
  if (!low) return new MeshStandardMaterial({ color, roughness, metalness, ...more });
  const plain = new MeshLambertMaterial({ color, ...more });
  plain.color.multiplyScalar(1 - 0.65 * metalness).multiply(HIGHLIGHT_TINT);
  return plain;
}

export function glow(options: MeshBasicMaterialParameters): MeshBasicMaterial {
  const additive = { transparent: true, blending: AdditiveBlending, depthWrite: false, forceSinglePass: true };
  return new MeshBasicMaterial({ ...additive, ...options });
}

/** Creates a glowing material in the sector's colour. */
export function sectorLight(kit: CarrierKit, options: MeshBasicMaterialParameters): MeshBasicMaterial {
  const material = glow(options);
  kit.sectorMaterials.push(material);
  return material;
}
