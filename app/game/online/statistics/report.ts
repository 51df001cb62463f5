/**
 * Sends anonymous statistics to the service. Nothing is sent if the player has turned that off, or if the device
 * belongs to the game's owner.
 */
import { serviceRoot } from "../../core/browser/service-address";
import { safeStorageGet, storedRecord } from "../../core/browser/storage";
import { services } from "../../core/services";

/** "1" on the owner's devices, which are left out of the statistics. */
export const OWNER_KEY = "virizaStatsOwnerDevice";

/**
 * Whether the player allows statistics. Also reads the stored setting, because this may run before the settings have
 * loaded.
 */
export const areStatisticsAllowed = () =>
  services.__virizaA11y?.prefs.stats !== false && storedRecord("virizaA11y").stats !== false;

export const canReport = () => safeStorageGet(OWNER_KEY) !== "1" && areStatisticsAllowed();

/** Sends one report. It doesn't wait for the response, and also works while the page closes. */
export function sendReport(path: string, body: object): void {
  if (!canReport()) return;
  fetch(serviceRoot() + path, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
    keepalive: true,
    credentials: "omit",
  })
    .then((response) => response.text()) // an unread response blocks one of the browser's few connections
    .catch(() => {});
}
