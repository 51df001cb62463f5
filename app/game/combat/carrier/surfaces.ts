/** What the carrier is made of: metal, its own light, and light in the sector's colour. */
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
import { ops } from "../../core/operations";
import { finishTexture, paintedOnce } from "../../engine/scene/painting";
import { getQualityNumber } from "../../engine/scene/quality";
import { paintHullPlates, paintWindows } from "./hull-painting";
import { lightAtCorners } from "./light-at-corners";

/** Detail and materials of one build. */
export interface CarrierKit {
  /** Low quality has fewer parts and no reflections. */
  low: boolean;
  /** Corners of a full circle. */
  segments: number;
  /** Armour plates with lit windows between them. */
  windowed: { map: CanvasTexture; emissive: number; emissiveMap: CanvasTexture };
  /** Everything in the sector's colour; it is white until the sector is known. */
  sectorMaterials: (MeshBasicMaterial | SpriteMaterial)[];
}

export function openKit(): CarrierKit {
  const around = { anisotropy: 4, repeat: [6, 1] } as const;
  return {
    low: ops.getGraphicsQuality() === "low",
    segments: getQualityNumber(72, 112, 160),
    windowed: {
      map: paintedOnce("__hullPlates", () => finishTexture(paintHullPlates(), { ...around, data: true })),
      emissive: 0xffffff,
      emissiveMap: paintedOnce("__hullWindows", () => finishTexture(paintWindows(), around)),
    },
    sectorMaterials: [],
  };
}

/** What white lamps in polished metal take from the blue of its paint. */
const SHEEN = new Color(1.36, 1.09, 0.82);

/** Polished metal, or a plain surface as bright where there are no reflections. */
export function metal(
  { low }: CarrierKit,
  color: number,
  roughness: number,
  metalness: number,
  more: MeshLambertMaterialParameters = {},
): MeshStandardMaterial | MeshLambertMaterial {
  if (!low) return lightAtCorners(new MeshStandardMaterial({ color, roughness, metalness, ...more }));
  const plain = new MeshLambertMaterial({ color, ...more });
  plain.color.multiplyScalar(1 - 0.65 * metalness).multiply(SHEEN);
  return lightAtCorners(plain);
}

export function glow(options: MeshBasicMaterialParameters): MeshBasicMaterial {
  const veil = { transparent: true, blending: AdditiveBlending, depthWrite: false, forceSinglePass: true };
  return new MeshBasicMaterial({ ...veil, ...options });
}

/** Light in the colour of the sector. */
export function sectorLight(kit: CarrierKit, options: MeshBasicMaterialParameters): MeshBasicMaterial {
  const material = glow(options);
  kit.sectorMaterials.push(material);
  return material;
}
