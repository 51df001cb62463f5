import type { CombatTarget } from "../../../core/state/records";
import { isCombatTargetActive } from "../../threats/targets";

/** "mineLayer" as "Mine Layer". */
function titleCase(name: string): string {
  return name.replace(/([a-z])([A-Z])/g, "$1 $2").replace(/^./, (first) => first.toUpperCase());
}

/** What has left the fight has left its name there too. */
export function describeTarget(target: CombatTarget): string {
  if (!isCombatTargetActive(target)) return "Combat target";
  if (target.type === undefined) {
    return target.isBoss ? (target.bossProfile?.name ?? "Sector boss") : `${titleCase(target.role)} ship`;
  }
  if (target.type !== "viriza") return titleCase(target.type);
  return target.specialVirizaProfile?.name ?? (target.isBoss ? "Boss meteor" : "Viriza");
}
