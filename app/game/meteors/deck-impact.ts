/** A meteor reaches the deck: it explodes once, hurts the carrier, and the ship if that is close. */
import { define, ops } from "../core/operations";
import { randomBetween } from "../core/random";
import type { VirizaRecord } from "../core/records";
import { roundUp } from "../core/rounding";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { emitPuff } from "../effects/particles";

declare module "../core/operations" {
  interface Operations {
    /** A meteor strikes the deck; it counts once. */
    detonateVirizaOnPlatform(meteor: VirizaRecord): void;
    /** The look of that strike. */
    emitVirizaPlatformExplosion(meteor: VirizaRecord): void;
    /** The damage of that strike. */
    applyVirizaBlastDamage(meteor: VirizaRecord): void;
  }
}

/** How far the explosion reaches the ship, and what it does right under it. */
const BLAST_RADIUS = 2.45;
const BLAST_DAMAGE = 20;

define("detonateVirizaOnPlatform", (meteor) => {
  if (meteor.carrierImpactResolved) return;
  meteor.carrierImpactResolved = true;
  meteor.mesh.position.y = ops.getVirizaPlatformImpactY(meteor);
  ops.updateVirizaHealthBar(meteor);
  ops.emitVirizaPlatformExplosion(meteor);
  ops.playVirizaCrash(1.08);
  run.cameraShake = Math.max(run.cameraShake, 0.28);
  ops.applyVirizaBlastDamage(meteor);
  ops.destroyViriza(meteor, false);
});

define("emitVirizaPlatformExplosion", (meteor) => {
  const { x, y, z } = meteor.mesh.position;
  ops.emitParticles({ x, y: y + 0.08, z }, 34, 0xff9b42);
  ops.emitEnergyRing({ x, y: 0.2, z }, 0xffd166, 0.72, 0.055);
  ops.emitGlowFlash({ x, y: y + 0.26, z }, 0xffa21a, 0.78, 16);
  for (let i = 0; i < 14; i++) {
    emitPuff({
      x: x + randomBetween(-0.45, 0.45),
      y: y + 0.08 + randomBetween(0.02, 0.22),
      z: z + randomBetween(-0.45, 0.45),
      vx: randomBetween(-0.025, 0.025),
      vy: randomBetween(0.018, 0.055),
      vz: randomBetween(-0.025, 0.025),
      size: randomBetween(0.1, 0.22),
      growth: 0.012,
      life: 48,
      opacity: randomBetween(0.22, 0.42),
      color: 0x6b7280,
    });
  }
});

define("applyVirizaBlastDamage", (meteor) => {
  const force = meteor.specialVirizaType ? 1.25 : 1;
  const toDeck = Math.round((75 + 4 * run.levelIndex) * force);
  ops.applyCarrierDamage(toDeck, "Viriza exploded on the carrier platform.", meteor);

  const { position } = meteor.mesh;
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  const toShip = blastAt(distance);
  if (toShip > 0) ops.applyPlayerDamage(toShip, "Viriza blast hit too close to your ship.", meteor);
});

/** Damage of a deck explosion to the ship, by distance. */
export function blastAt(distance: number): number {
  return distance > BLAST_RADIUS ? 0 : roundUp(BLAST_DAMAGE * (1 - distance / BLAST_RADIUS));
}
