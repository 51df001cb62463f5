/** Helpers that treat meteors and enemy ships alike. */
import { ops } from "../../core/operations";
import type { DamageSource, EnemyRecord, VirizaRecord } from "../../core/state/records";
import { damageViriza } from "./hurt-meteor";
import { isCombatTargetActive } from "./targets";

export type Threat = VirizaRecord | EnemyRecord;

/** Whether a hit came from a meteor. */
export function isMeteor(source?: DamageSource | null): source is VirizaRecord {
  return source != null && "type" in source && source.type === "viriza";
}

/** Whether a threat can still be hit. Delayed damage has to check this again when it lands. */
export function isAlive(threat: Threat): boolean {
  return threat.health > 0 && isCombatTargetActive(threat);
}

/** Damages a threat. Bosses take only `bossShare` of it. */
export function hurtThreat(threat: Threat, amount: number, color: number, bossShare = 1): void {
  if (!isAlive(threat)) return;
  const force = threat.isBoss ? amount * bossShare : amount;
  if (threat.type === "viriza") damageViriza(threat, force, color);
  else ops.damageEnemy(threat, force, color);
}
