/** A meteor reaches the deck: it explodes once, hurts the carrier, and the ship if that is close. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { roundUp } from "../../core/values/rounding";
import { playVirizaCrash } from "../../engine/audio/combat-sounds";
import { updateVirizaHealthBar } from "../threats/health-bar";

declare module "../../core/operations" {
  interface Operations {
    /** A meteor strikes the deck; it counts once. */
    detonateVirizaOnPlatform(meteor: VirizaRecord): void;
  }
}

/** How far the explosion reaches the ship, and what it does right under it. */
const BLAST_RADIUS = 2.45;
const BLAST_DAMAGE = 20;

define("detonateVirizaOnPlatform", (meteor) => {
  if (meteor.carrierImpactResolved) return;
  meteor.carrierImpactResolved = true;
  emit("meteorLands", meteor);
  meteor.mesh.position.y = ops.getVirizaPlatformImpactY(meteor);
  updateVirizaHealthBar(meteor);
  playVirizaCrash(1.08);
  shakeCamera(0.28);
  applyVirizaBlastDamage(meteor);
  ops.destroyViriza(meteor, false);
});

/** The damage of that strike. */
export function applyVirizaBlastDamage(meteor: VirizaRecord): void {
  const force = meteor.specialVirizaType ? 1.25 : 1;
  const toDeck = Math.round((75 + 4 * run.levelIndex) * force);
  ops.applyCarrierDamage(toDeck, "Viriza exploded on the carrier platform.", meteor);

  const { position } = meteor.mesh;
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  const toShip = blastAt(distance);
  if (toShip > 0) ops.applyPlayerDamage(toShip, "Viriza blast hit too close to your ship.", meteor);
}

/** Damage of a deck explosion to the ship, by distance. */
export function blastAt(distance: number): number {
  return distance > BLAST_RADIUS ? 0 : roundUp(BLAST_DAMAGE * (1 - distance / BLAST_RADIUS));
}

exposeToConsole({ applyVirizaBlastDamage });
