/** Damage that reaches a meteor by the way: from a blast, a splash or a shard, without criticals or other factors. */
import { define, ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { emitParticles } from "../../engine/effects/emitters";
import { updateVirizaHealthBar } from "../threats/health-bar";

declare module "../../core/operations" {
  interface Operations {
    /** Takes health from a meteor as it is, with so many sparks and its bar in sight for so many ms. At 0 it ends. */
    hurtViriza(
      item: VirizaRecord,
      damage: number,
      color: number,
      sparks: number,
      barMs: number,
      shotDown?: boolean,
    ): void;
  }
}

define("hurtViriza", (item, damage, color, sparks, barMs, shotDown = true) => {
  item.health -= damage;
  ops.revealVirizaHealthBar(item, barMs);
  updateVirizaHealthBar(item);
  if (sparks > 0) emitParticles(item.mesh.position, sparks, color, true);
  if (item.health <= 0) ops.destroyViriza(item, shotDown);
});
