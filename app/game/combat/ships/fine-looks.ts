/** Whether the ship and its exhaust wear their finer looks on this device: always, unless somebody has turned them off. */

import { safeStorageGet } from "../../core/browser/storage";
import { publish } from "../../core/services";

const isOffInAddress = () =>
  typeof location !== "undefined" && new URLSearchParams(location.search).get("looks") === "0";

/** Decided once, when the page loads. */
export const hasFineLooks = !isOffInAddress() && safeStorageGet("virizaLooksV2") !== "0";

/** They draw the pilot's hull this much larger. */
export const FINE_SCALE = 1.12;

declare module "../../core/services" {
  interface Services {
    virizaLooksV2: { enabled: boolean };
  }
}

publish("virizaLooksV2", { enabled: hasFineLooks });
