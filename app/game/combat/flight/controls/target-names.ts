import type { CombatTarget } from "../../../core/state/records";
import { isCombatTargetActive } from "../../threats/targets";

/** "mineLayer" as "Mine Layer". */
function titleCase(name: string): string {
  return name.replace(/([a-z])([A-Z])/g, "$1 $2").replace(/^./, (first) => first.toUpperCase());
}

/** The name of a target, for the player. Targets that are no longer in play get a generic one. */
export function describeTarget(target: CombatTarget): string {
  if (!isCombatTargetActive(target)) return "Combat target";
  if (target.type === undefined) {
    return target.isBoss ? (target.bossProfile?.name ?? "Sector boss") : `${titleCase(target.role)} ship`;
  }
  if (target.type !== "viriza") return titleCase(target.type);
  return target.specialVirizaProfile?.name ?? (target.isBoss ? "Boss meteor" : "Viriza");
}
