import { getHero } from "../../core/state/lookups";
import type { VirizaRecord } from "../../core/state/records";

/**
 * How far a meteor falls per step. Abilities and hits can slow it down further for a while. A squad's copies already
 * come with the speed that they have on the host's page.
 */
export function fallSpeed({ speed, isCopy }: VirizaRecord): number {
  return isCopy ? speed : speed * (getHero().ability.slow ?? 1);
}
