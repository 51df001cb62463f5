/**
 * Asks the service, once for each pilot on this device, whether the pilot is the game's owner. The owner's own play is
 * left out of the statistics.
 */
import { askService } from "../../core/browser/ask-service";
import { isOnGameSite } from "../../core/browser/service-address";
import { safeStorageGet, safeStorageSet, storedTexts } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { account } from "../account/state";
import { installId } from "./device";
import { areStatisticsAllowed, OWNER_KEY } from "./report";

/** Ids of the accounts that were checked, the newest last. */
const CHECKED_KEY = "virizaStatsOwnerChecked";
const MAX_CHECKED = 20;

const FIRST_CHECK_MS = 4000;
const CHECK_MS = 15_000;
const SIGN_IN_CHECK_MS = 2000;

/** The website's own statistics leave out devices with this cookie. */
const COOKIE = `dv_owner=1; Max-Age=${5 * 365 * 86_400}; Path=/; SameSite=Lax; Secure`;

function markDevice(): void {
  safeStorageSet(OWNER_KEY, "1");
  // biome-ignore lint/suspicious/noDocumentCookie: not every browser has the newer store
  if (location.protocol === "https:" && isOnGameSite()) document.cookie = COOKIE;
}

const checkedIds = () => storedTexts(CHECKED_KEY);

let isChecking = false;
/**
 * The last guest on this device. Once that guest has an account with a name, it must be checked again: it may be the
 * owner's.
 */
let guestId = "";

async function check(): Promise<void> {
  const { accountId, accountGuest } = progress;
  if (accountGuest) guestId = accountId;
  const hasNewName = accountId === guestId && !accountGuest;
  const isKnown = checkedIds().includes(accountId) && !hasNewName;
  if (isChecking || !account.token || !accountId || isKnown || !areStatisticsAllowed()) return;
  isChecking = true;
  try {
    const body = { iid: installId() };
    const response = await askService<{ owner?: boolean }>("/api/stats/device", {
      method: "POST",
      token: account.token,
      body,
    });
    if (response.owner === true) markDevice();
    safeStorageSet(
      CHECKED_KEY,
      JSON.stringify([...checkedIds().filter((id) => id !== accountId), accountId].slice(-MAX_CHECKED)),
    );
    if (hasNewName) guestId = "";
  } catch {
    // The next check tries again.
  }
  isChecking = false;
}

on("ready", () => {
  if (safeStorageGet(OWNER_KEY) === "1") markDevice(); // renews the cookie
  setTimeout(check, FIRST_CHECK_MS);
  setInterval(check, CHECK_MS);
  window.addEventListener("viriza-account-changed", () => setTimeout(check, SIGN_IN_CHECK_MS));
});
