/** Sends what the service counts, without a name. Nothing leaves a device whose pilot does not want it, or that is the owner's. */
import { serviceRoot } from "../../core/browser/service-address";
import { safeStorageGet, storedRecord } from "../../core/browser/storage";
import { services } from "../../core/services";

/** "1" on a device of the game's owner, whose play counts nowhere. */
export const OWNER_KEY = "virizaStatsOwnerDevice";

/** Whether the pilot wants to be counted. The stored wish counts too: the settings come with the game. */
export const isWanted = () =>
  services.__virizaA11y?.prefs.stats !== false && storedRecord("virizaA11y").stats !== false;

export const mayReport = () => safeStorageGet(OWNER_KEY) !== "1" && isWanted();

/** Nobody waits for the answer, and the page may close meanwhile. */
export function sendCount(path: string, body: object): void {
  if (!mayReport()) return;
  fetch(serviceRoot() + path, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
    keepalive: true,
    credentials: "omit",
  })
    .then((answer) => answer.text()) // until it is read, it holds one of the few connections
    .catch(() => {});
}
