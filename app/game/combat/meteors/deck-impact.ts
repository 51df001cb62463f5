/** A meteor that reaches the deck explodes. It damages the carrier, and also the player's ship if that is close. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { roundUp } from "../../core/values/math";
import { playVirizaCrash } from "../../engine/audio/combat-sounds";
import { updateVirizaHealthBar } from "../threats/health-bar";
import { getVirizaPlatformImpactY } from "../threats/impact-height";

declare module "../../core/operations" {
  interface Operations {
    /** Lets a meteor hit the deck. Only the first call counts. */
    detonateVirizaOnPlatform(meteor: VirizaRecord): void;
  }
}

const BLAST_RADIUS = 2.45;
/** The damage to a ship in the centre of the explosion. */
const BLAST_DAMAGE = 20;

define("detonateVirizaOnPlatform", (meteor) => {
  if (meteor.carrierImpactResolved) return;
  meteor.carrierImpactResolved = true;
  emit("meteorLands", meteor);
  meteor.mesh.position.y = getVirizaPlatformImpactY(meteor);
  updateVirizaHealthBar(meteor);
  playVirizaCrash(1.08);
  shakeCamera(0.28);
  applyVirizaBlastDamage(meteor);
  ops.destroyViriza(meteor, false);
});

/** Applies the damage of a meteor's impact. */
function applyVirizaBlastDamage(meteor: VirizaRecord): void {
  const force = meteor.specialVirizaType ? 1.25 : 1;
  const toDeck = Math.round((75 + 4 * ops.getMeteorSector().levelIndex) * force);
  ops.applyCarrierDamage(toDeck, "Viriza exploded on the carrier platform.", meteor);

  const { position } = meteor.mesh;
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  const toShip = blastAt(distance);
  if (toShip > 0) ops.applyPlayerDamage(toShip, "Viriza blast hit too close to your ship.", meteor);
}

/** The damage to the ship by its distance from the explosion. */
export function blastAt(distance: number): number {
  return distance > BLAST_RADIUS ? 0 : roundUp(BLAST_DAMAGE * (1 - distance / BLAST_RADIUS));
}

exposeToConsole({ applyVirizaBlastDamage });
