/** Where a meteor meets the deck, and how long its health bar stays in sight. */
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import type { CombatTarget } from "../../core/state/records";
import { VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR, VIRIZA_PLATFORM_IMPACT_Y } from "../../core/tables/constants";

declare module "../../core/operations" {
  interface Operations {
    /** The height at which a meteor strikes the deck. */
    getVirizaPlatformImpactY(item: { radius?: number }): number;
    /** Shows an ordinary meteor's health bar, for 1700 ms by default. */
    revealVirizaHealthBar(item: CombatTarget, duration?: number): void;
  }
}

define("getVirizaPlatformImpactY", (item) =>
  Math.max(VIRIZA_PLATFORM_IMPACT_Y, (item.radius || 0.55) * VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR),
);

define("revealVirizaHealthBar", (item, duration = 1700) => {
  if (item.type === "viriza" && item.healthBar && !item.isBoss) item.healthBarVisibleUntil = clock.now() + duration;
});
