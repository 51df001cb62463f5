import { exposeToConsole } from "../../core/console-names";
import { VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR, VIRIZA_PLATFORM_IMPACT_Y } from "../../core/tables/constants";

/** The height at which a meteor hits the deck. */
export function getVirizaPlatformImpactY({ radius }: { radius?: number }): number {
  return Math.max(VIRIZA_PLATFORM_IMPACT_Y, (radius || 0.55) * VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR);
}

exposeToConsole({ getVirizaPlatformImpactY });
