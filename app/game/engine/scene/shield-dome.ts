/** The flat dome of light over the deck: its colour and strength tell how much the carrier can still take. */
import { AdditiveBlending, Mesh, MeshBasicMaterial, SphereGeometry, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { carrierShare, carrierState, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { frameScaleOf } from "./frame-scale";
import { getQualityNumber } from "./quality";

const COLORS = { whole: 0x49f5ff, hurt: 0xffd166, critical: 0xff4d2e } as const;

export function addCarrierShieldVisual(): void {
  const dome = new Mesh(
    new SphereGeometry(ARENA_RADIUS + 0.55, getQualityNumber(24, 36, 48), getQualityNumber(10, 14, 18)),
    new MeshBasicMaterial({
      color: COLORS.whole,
      opacity: 0.03,
      transparent: true,
      blending: AdditiveBlending,
      depthWrite: false,
    }),
  );
  dome.position.y = 0.58;
  // The pulse grows and shrinks the dome round this size.
  dome.userData.baseScale = new Vector3(1.475, 0.22, 1.534);
  stage.carrierShieldMesh = dome;
  stage.scene.add(dome);
}

const frameScale = frameScaleOf();

/** Pulses the shield over the deck. */
export function updateCarrierShieldVisual(now: number): void {
  const dome = stage.carrierShieldMesh;
  if (!dome) return;
  const whole = carrierShare();
  const pulse = 0.5 + 0.5 * Math.sin(0.003 * now);
  const material = dome.material as MeshBasicMaterial;
  material.opacity = 0.015 + 0.032 * whole + 0.01 * pulse + Math.min(0.045, 0.1 * run.cameraShake);
  material.color.setHex(COLORS[carrierState()]);
  dome.rotation.y += 0.0018 * frameScale(now);
  dome.scale.copy(dome.userData.baseScale as Vector3).multiplyScalar(1 + 0.018 * pulse);
}

exposeToConsole({ updateCarrierShieldVisual });
