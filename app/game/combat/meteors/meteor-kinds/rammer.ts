/** A rammer: it stops above the deck, takes aim while it glows red, and then charges down. */
import { ConeGeometry } from "three";
import type { VirizaRecord } from "../../../core/state/records";
import { shakeCamera } from "../../../core/state/run";
import { random } from "../../../core/values/random";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitParticles } from "../../../engine/effects/emitters";
import { dangerGlow } from "../../threats/danger-colour";
import { getVirizaPlatformImpactY } from "../../threats/impact-height";
import type { KindRow } from "./kinds.data";
import { MeteorKind } from "./meteor-kind";
import { beam, flatRing } from "./shapes";

/** It stops this far above its impact height. */
const STOP_HEIGHT = 5.2;
export const LOCK_MS = 950;

const arrow = () => new ConeGeometry(0.22, 0.7, 10).rotateX(Math.PI);
/**
 * The beam runs from 0 to 1 on the z axis. This turn stands it on the y axis with its foot at 0,
 * so scaling y sets its length upwards.
 */
const post = () => beam().rotateX(-Math.PI / 2);

export class Rammer extends MeteorKind {
  private stoppedAt = 0;
  /**
   * The lock sets the meteor's speed to 0, and the charge still needs the old one.
   */
  private speedBefore = 0;
  private readonly halo = this.addGlow(this.row.color, 0.55, 3 * this.radius);
  private readonly cone = this.addGlowMesh("kind arrow", arrow, 0xff6b4a, 0.7);
  /**
   * Ring and ray stay fully transparent during the drift, because showWarning returns before it
   * touches them.
   */
  private readonly warn = this.addGlowMesh("kind ring", flatRing, 0, 0);
  private readonly ray = this.addGlowMesh("kind post", post, 0, 0);

  constructor(meteor: VirizaRecord, row: KindRow) {
    super(meteor, row);
    this.cone.position.y = -1.1 * this.radius;
    this.cone.scale.setScalar(1.4 * this.radius);
  }

  override priority(): number {
    return { drift: 40, lock: 380, charge: 520 }[this.phase];
  }

  step(now: number): void {
    const { meteor, position } = this;
    const impact = getVirizaPlatformImpactY(meteor);
    if (this.phase === "drift" && position.y < impact + STOP_HEIGHT) this.stop(now);
    else if (this.phase === "lock") {
      meteor.speed = 0;
      if (now - this.stoppedAt >= LOCK_MS) this.charge();
    } else if (this.phase === "charge") {
      // Grows by 6 percent per step: from 0.16 it reaches the cap of 0.32 after 12 steps. A faster
      // start is cut to the cap on the next step.
      meteor.speed = Math.min(0.32, meteor.speed * 1.06);
      if (random() < 0.6) {
        emitParticles({ x: position.x, y: position.y + 0.4, z: position.z }, 1, 0xff6b4a, true);
      }
    }
    this.showWarning(now, position.y - impact);
  }

  private stop(now: number): void {
    this.phase = "lock";
    this.stoppedAt = now;
    this.speedBefore = this.meteor.speed;
    // The drift is not restored later, so the charge goes straight down onto the marked spot.
    this.meteor.speed = this.meteor.drift = 0;
    playNoiseBurst(0.22, 0.05, 900, "bandpass");
  }

  private charge(): void {
    this.phase = "charge";
    // A speed of 0.04 becomes 0.2. A speed of 0 falls back to 0.03, and the resulting 0.15 is
    // raised to 0.16.
    this.meteor.speed = Math.max(0.16, 5 * (this.speedBefore || 0.03));
    shakeCamera(0.05);
  }

  private showWarning(now: number, height: number): void {
    const { halo, cone, warn, ray, radius } = this;
    if (this.phase === "drift") {
      halo.material.opacity = 0.45 + 0.1 * Math.sin(0.008 * now);
      return;
    }
    const isLocked = this.phase === "lock";
    // Flips about every 70 ms, which makes nearly seven blinks in one lock.
    const blink = Math.sin(0.045 * now) > 0 ? 1 : 0.35;
    halo.material.opacity = isLocked ? 0.5 + 0.5 * blink : 1;
    for (const { material } of [warn, ray]) material.color.set(dangerGlow());
    warn.material.opacity = isLocked ? 0.35 + 0.5 * blink : 0.8;
    ray.material.opacity = isLocked ? 0.18 + 0.2 * blink : 0.35;
    // Grows from 1.4 to almost 2 times the radius during the lock. The charge doesn't set the
    // scale, so the arrow keeps its last size.
    if (isLocked) cone.scale.setScalar(radius * (1.4 + 0.6 * Math.min(1, (now - this.stoppedAt) / LOCK_MS)));
    // The ring and the ray stay on the deck where it will hit, while the meteor falls.
    warn.position.y = 0.06 - height;
    ray.position.y = -height;
    warn.scale.setScalar(radius * (1.5 + 0.25 * Math.sin(0.02 * now)));
    // The minimum of 0.01 keeps the post from collapsing or flipping over when the meteor reaches
    // or passes its impact height.
    ray.scale.set(0.06, Math.max(0.01, height), 0.06);
  }
}
