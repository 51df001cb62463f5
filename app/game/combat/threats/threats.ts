/** What may be hurt in the sky: meteors and enemy ships alike. */
import { ops } from "../../core/operations";
import type { DamageSource, EnemyRecord, VirizaRecord } from "../../core/state/records";
import { isCombatTargetActive } from "./targets";

export type Threat = VirizaRecord | EnemyRecord;

/** Whether a hit came from a meteor. */
export function isMeteor(source?: DamageSource | null): source is VirizaRecord {
  return source != null && "type" in source && source.type === "viriza";
}

/** Whether a threat can still be hit: what comes late asks again. */
export function isAlive(threat: Threat): boolean {
  return threat.health > 0 && isCombatTargetActive(threat);
}

/** Hurts a threat; of a boss's damage only a share may reach it. */
export function hurtThreat(threat: Threat, amount: number, color: number, bossShare = 1): void {
  if (!isAlive(threat)) return;
  const force = threat.isBoss ? amount * bossShare : amount;
  if (threat.type === "viriza") ops.damageViriza(threat, force, color);
  else ops.damageEnemy(threat, force, color);
}
