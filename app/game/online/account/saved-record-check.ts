/**
 * Checks the stored progress before it is loaded. If parts are missing or damaged, the loss must not be uploaded as if
 * the pilot had caused it: the baseline is removed, and the service's profile wins.
 */

import { safeStorageGet, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "../../progression/record/bounded-json";
import { normalizeProgress } from "../../progression/record/normalize";
import { hasSameFields, isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { storedSections } from "./cloud-profile";
import { SYNCED_PROFILE_KEY, storedToken, TOKEN_KEY, TOKEN_STATE_KEY } from "./stored-sign-in";
import { clearBaseline } from "./sync-baseline";

wrap("loadProgress", "account", (next) => () => {
  moveOldToken();
  const isIntact = isRecordIntact();
  if (!isIntact) clearBaseline();
  next();
  if (!isIntact) progress.accountId = "";
});

/** Older versions kept the token in the progress, where loading drops it. */
function moveOldToken(): void {
  const { accountToken } = storedRecord(STORAGE_KEY);
  if (safeStorageGet(TOKEN_STATE_KEY) === "managed" || storedToken() || typeof accountToken !== "string") return;
  if (accountToken) safeStorageSet(TOKEN_KEY, accountToken);
}

/** Whether the stored progress and sections still have everything that the baseline has, each with the right type. */
function isRecordIntact(): boolean {
  const { profile } = storedRecord(SYNCED_PROFILE_KEY);
  const baseline: PlainRecord = { coins: 0, ...(isPlainRecord(profile) ? profile : {}) };
  const fields = Object.entries(normalizeProgress(progress)).filter(([key]) => key in baseline);
  const record = { ...readCopy(STORAGE_KEY), ...readCopy(SESSION_KEY) };
  const sections = storedSections();
  return (
    hasSameFields(record, Object.fromEntries(fields)) &&
    Object.entries(baseline.syncData ?? {}).every(([key, section]) =>
      hasSameFields(Object(sections[key]), Object(section)),
    )
  );
}

/** Returns an empty record for a copy that the game can't read either. */
function readCopy(key: string): PlainRecord {
  try {
    return parseObject(safeStorageGet(key));
  } catch {
    return {};
  }
}
