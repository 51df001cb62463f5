import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { revealVirizaHealthBar, updateVirizaHealthBar } from "./health-bar";

/**
 * Indirect damage to a meteor, from a blast, a splash or a shard: no criticals, no multipliers. Emits this many sparks
 * and shows the health bar for `barMs`. At 0 health the meteor is destroyed.
 */
export function hurtViriza(
  item: VirizaRecord,
  damage: number,
  color: number,
  sparks: number,
  barMs: number,
  shotDown = true,
): void {
  item.health -= damage;
  revealVirizaHealthBar(item, barMs);
  updateVirizaHealthBar(item);
  if (sparks > 0) emitParticles(item.mesh.position, sparks, color, true);
  if (item.health <= 0) ops.destroyViriza(item, shotDown);
}

/** A direct hit on a meteor by something other than a shot, such as an ability. It can be critical. */
export function damageViriza(meteor: VirizaRecord, amount: number, color: number): void {
  const result = ops.applyCombatDamage(meteor, amount, color, true);
  const { position } = meteor.mesh;
  meteor.health -= result.damage;
  revealVirizaHealthBar(meteor, 1800);
  updateVirizaHealthBar(meteor);
  flashCombatTarget(meteor.mesh);
  ops.spawnFloatingDamageText(position, result.damage, result.critical, result.color);
  emitParticles(position, 7, result.color, true);
  emitGlowFlash(position, result.color, 0.48, 14);
  if (meteor.health <= 0) ops.destroyViriza(meteor, true);
}

exposeToConsole({ hurtViriza, damageViriza });
