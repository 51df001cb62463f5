/** Asks the service, once for each pilot on this device, whether that is the game's owner, whose own play is not to count. */
import { askService } from "../../core/browser/ask-service";
import { isOnGameSite } from "../../core/browser/service-address";
import { safeStorageGet, safeStorageSet, storedTexts } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { account } from "../account/state";
import { installId } from "./device";
import { isWanted, OWNER_KEY } from "./report";

/** The accounts that were asked for, the newest last. */
const CHECKED_KEY = "virizaStatsOwnerChecked";
const MOST_CHECKED = 20;

const FIRST_CHECK_MS = 4000;
const CHECK_MS = 15_000;
const AFTER_SIGN_IN_MS = 2000;

/** The website's own counter leaves the device out by this. */
const COOKIE = `dv_owner=1; Max-Age=${5 * 365 * 86_400}; Path=/; SameSite=Lax; Secure`;

function markDevice(): void {
  safeStorageSet(OWNER_KEY, "1");
  // biome-ignore lint/suspicious/noDocumentCookie: not every browser has the newer store
  if (location.protocol === "https:" && isOnGameSite()) document.cookie = COOKIE;
}

const checked = () => storedTexts(CHECKED_KEY);

let isAsking = false;
/** The guest who plays here, or has played: once the progress is saved under a name, that may be the owner's. */
let guestId = "";

async function check(): Promise<void> {
  const { accountId, accountGuest } = progress;
  if (accountGuest) guestId = accountId;
  const hasNewName = accountId === guestId && !accountGuest;
  const isKnown = checked().includes(accountId) && !hasNewName;
  if (isAsking || !account.token || !accountId || isKnown || !isWanted()) return;
  isAsking = true;
  try {
    const body = { iid: installId() };
    const answer = await askService<{ owner?: boolean }>("/api/stats/device", {
      method: "POST",
      token: account.token,
      body,
    });
    if (answer.owner === true) markDevice();
    safeStorageSet(
      CHECKED_KEY,
      JSON.stringify([...checked().filter((id) => id !== accountId), accountId].slice(-MOST_CHECKED)),
    );
    if (hasNewName) guestId = "";
  } catch {
    // The next check asks again.
  }
  isAsking = false;
}

on("ready", () => {
  if (safeStorageGet(OWNER_KEY) === "1") markDevice(); // so that the cookie stays fresh
  setTimeout(check, FIRST_CHECK_MS);
  setInterval(check, CHECK_MS);
  window.addEventListener("viriza-account-changed", () => setTimeout(check, AFTER_SIGN_IN_MS));
});
