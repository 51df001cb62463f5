/** Looks at the stored record before it is loaded: one that has lost something must not count as the pilot's doing. */

import { safeStorageGet, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "../../progression/record/bounded-json";
import { normalizeProgress } from "../../progression/record/normalize";
import { hasAllOf, isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { storedSections } from "./cloud-profile";
import { forgetAgreed } from "./last-agreed";
import { SYNCED_PROFILE_KEY, storedToken, TOKEN_KEY, TOKEN_STATE_KEY } from "./stored-sign-in";

wrap("loadProgress", "account", (next) => () => {
  keepOldToken();
  const isWhole = isRecordWhole();
  if (!isWhole) forgetAgreed();
  next();
  if (!isWhole) progress.accountId = "";
});

/** Older versions kept the token in the record, which drops it when it is loaded. */
function keepOldToken(): void {
  const { accountToken } = storedRecord(STORAGE_KEY);
  if (safeStorageGet(TOKEN_STATE_KEY) === "managed" || storedToken() || typeof accountToken !== "string") return;
  if (accountToken) safeStorageSet(TOKEN_KEY, accountToken);
}

/** Whether record and sections still hold, each of its kind, what was there when device and service last agreed. */
function isRecordWhole(): boolean {
  const { profile } = storedRecord(SYNCED_PROFILE_KEY);
  const agreed: PlainRecord = { coins: 0, ...(isPlainRecord(profile) ? profile : {}) };
  const fields = Object.entries(normalizeProgress(progress)).filter(([key]) => key in agreed);
  const record = { ...readCopy(STORAGE_KEY), ...readCopy(SESSION_KEY) };
  const sections = storedSections();
  return (
    hasAllOf(record, Object.fromEntries(fields)) &&
    Object.entries(agreed.syncData ?? {}).every(([key, section]) => hasAllOf(Object(sections[key]), Object(section)))
  );
}

/** Empty for a copy that the game will not read either. */
function readCopy(key: string): PlainRecord {
  try {
    return parseObject(safeStorageGet(key));
  } catch {
    return {};
  }
}
