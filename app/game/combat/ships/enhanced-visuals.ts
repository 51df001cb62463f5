/**
 * The enhanced visuals of the player's ship: rim light, deck glow, a larger hull and a smoother exhaust. They are on
 * unless `?looks=0` in the address or the storage key turns them off.
 */
import { safeStorageGet } from "../../core/browser/storage";
import { publish } from "../../core/services";

const isOffInAddress = () =>
  typeof location !== "undefined" && new URLSearchParams(location.search).get("looks") === "0";

/** Decided once, when the page loads. */
export const hasEnhancedVisuals = !isOffInAddress() && safeStorageGet("virizaLooksV2") !== "0";

/** How much larger they draw the player's hull. */
export const ENHANCED_HULL_SCALE = 1.12;

declare module "../../core/services" {
  interface Services {
    virizaLooksV2: { enabled: boolean };
  }
}

publish("virizaLooksV2", { enabled: hasEnhancedVisuals });
