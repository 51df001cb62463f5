/**
 * The carrier's shield: a flat, glowing dome over the deck whose colour and brightness show the carrier's integrity.
 */
import { AdditiveBlending, Mesh, MeshBasicMaterial, SphereGeometry, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { carrierIntegrityRatio, carrierState, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { createFrameScale } from "./frame-scale";
import { getQualityNumber } from "./quality";

const COLORS = { whole: 0x49f5ff, hurt: 0xffd166, critical: 0xff4d2e } as const;

export function addCarrierShieldVisual(): void {
  const dome = new Mesh(
    // The upper half is enough. Its edge shows on the deck, so it gets most of the corners.
    new SphereGeometry(
      ARENA_RADIUS + 0.55,
      getQualityNumber(48, 72, 96),
      getQualityNumber(3, 4, 5),
      0,
      2 * Math.PI,
      0,
      Math.PI / 2,
    ),
    new MeshBasicMaterial({
      color: COLORS.whole,
      opacity: 0.03,
      transparent: true,
      blending: AdditiveBlending,
      depthWrite: false,
    }),
  );
  dome.position.y = 0.58;
  // The pulse scales the dome around this size.
  dome.userData.baseScale = new Vector3(1.475, 0.22, 1.534);
  stage.carrierShieldMesh = dome;
  stage.scene.add(dome);
}

const frameScale = createFrameScale();

/** Animates the shield and updates its colour. */
export function updateCarrierShieldVisual(now: number): void {
  const dome = stage.carrierShieldMesh;
  if (!dome) return;
  const integrity = carrierIntegrityRatio();
  const pulse = 0.5 + 0.5 * Math.sin(0.003 * now);
  const material = dome.material as MeshBasicMaterial;
  material.opacity = 0.015 + 0.032 * integrity + 0.01 * pulse + Math.min(0.045, 0.1 * run.cameraShake);
  material.color.setHex(COLORS[carrierState()]);
  dome.rotation.y += 0.0018 * frameScale(now);
  dome.scale.copy(dome.userData.baseScale as Vector3).multiplyScalar(1 + 0.018 * pulse);
}

exposeToConsole({ updateCarrierShieldVisual });
