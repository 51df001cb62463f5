/** After a sign-in: loads the account's profile and merges it with what this device has of the same pilot. */

import { createPlayer } from "../../combat/ships/player-ship";
import { askService, INVALID_ANSWER } from "../../core/browser/ask-service";
import { isFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageSet } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { doublePayments, rebaseCoins } from "../../progression/record/coin-rebase";
import { overwriteRecord } from "../../progression/record/loaded-record";
import { sanitizePilotName } from "../../progression/record/pilot-name";
import type { PlainRecord } from "../../progression/record/plain-values";
import { accountStatus } from "./account-ui";
import {
  applyCloudQuality,
  applyGameSyncData,
  applyMergedProfile,
  mergeCloudProfile,
  onlineProfilePayload,
  profileSignature,
} from "./cloud-profile";
import { type ProfileResponse, readProfileResponse, readStoredProfile } from "./profile-response";
import { stashRecord, unstashRecord } from "./stashed-records";
import { type AccountUser, account, authenticated, emitAccountChange } from "./state";
import { lastKnownAccountId, storageWritable } from "./stored-sign-in";
import { clearBaseline, loadBaseline, saveBaseline } from "./sync-baseline";
import { withSyncLock } from "./sync-lock";
import { upload } from "./upload-state";

interface Hydration {
  /** The service had no profile yet, so this device's was uploaded. */
  initialized: boolean;
  serverProfile?: PlainRecord;
}

/** Synced sections have changed. The folders that own them read them only when the page loads. */
let sectionsChanged = false;

/** Whose progress this device has. */
function findLocalPilot(user: AccountUser): "same" | "other" | "nobody" {
  const previous = lastKnownAccountId();
  if (previous) return previous === user.id ? "same" : "other";
  const { usernameChosen, playerName } = progress;
  // Progress from before accounts existed has a name but no account.
  const isNamed = usernameChosen && playerName.toLowerCase() !== sanitizePilotName(user.username).toLowerCase();
  return isNamed ? "other" : "nobody";
}

/** Returns nothing if the sign-in has changed in the meantime. */
export async function hydrateOnlineProfile(
  token: string,
  user: AccountUser,
  isCurrent: () => boolean,
): Promise<Hydration | undefined> {
  return withSyncLock(() => hydrate(token, user, isCurrent));
}

async function hydrate(token: string, user: AccountUser, isCurrent: () => boolean): Promise<Hydration | undefined> {
  if (!token || !user?.id) throw new Error(INVALID_ANSWER);
  let response = readProfileResponse(await askService("/api/profile", { token }));
  if (!isCurrent()) return;
  const serverProfile = response.profile ?? undefined;
  upload.revision = response.revision;
  ops.saveProgress(true); // merges what another tab has written

  const localPilot = findLocalPilot(user);
  const hasLocalProgress = localPilot === "same" || switchPilots(user.id);
  upload.signature = serverProfile ? profileSignature(serverProfile) : "";
  if (serverProfile) applyServerProfile(user, response, serverProfile);
  else if (!hasLocalProgress) resetProgress(localPilot === "nobody");

  Object.assign(progress, {
    accountEmail: "",
    accountId: user.id,
    accountGuest: Boolean(user.guest),
    playerName: sanitizePilotName(user.username),
    usernameChosen: true,
    pilotCreatedAt: progress.pilotCreatedAt || Date.now(),
    lastSeen: Date.now(),
  });
  account.token = token;
  safeStorageSet(LAST_ACCOUNT_KEY, user.id);

  if (!serverProfile) {
    ops.saveProgress(true); // fills in missing fields
    const body = { profile: onlineProfilePayload(), revision: upload.revision };
    response = readStoredProfile(await askService("/api/profile", { method: "PUT", token, body }));
    if (!isCurrent()) return;
    upload.revision = response.revision;
    upload.signature = profileSignature(body.profile);
  }
  account.hydratedId = user.id;
  saveBaseline(user.id, response);
  if (!account.loggingIn) emitAccountChange();
  if (serverProfile || localPilot === "other") refreshShip();
  return { initialized: !serverProfile, serverProfile };
}

/**
 * Stashes the progress of the pilot who was here before. Returns true if the new pilot had some stashed here, which is
 * then restored.
 */
function switchPilots(accountId: string): boolean {
  stashRecord(lastKnownAccountId());
  const stashed = unstashRecord(accountId);
  if (stashed) replaceProgress(stashed);
  return stashed !== undefined;
}

function replaceProgress(profile: PlainRecord): void {
  applyMergedProfile(profile, createDefaultProgress());
  if (applyGameSyncData(profile.syncData)) sectionsChanged = true;
}

function applyServerProfile(user: AccountUser, response: ProfileResponse, server: PlainRecord): void {
  const baseline = loadBaseline(user.id, response);
  const hasBaseline = baseline.profile !== null || baseline.coins !== null;
  if (!hasBaseline) clearBaseline();
  const own = onlineProfilePayload();
  const profile = hasBaseline ? mergeCloudProfile(own, baseline.profile, server) : server;

  replaceProgress(profile);
  applyCloudQuality(profile);
  const paidByBoth = doublePayments(own, baseline.profile, server);
  progress.coins = rebaseCoins(own.coins, hasBaseline ? baseline.coins : null, server.coins, hasBaseline, paidByBoth);
}

/** A new account starts from zero, but a newcomer keeps the settings that were just made. */
function resetProgress(hasNoPilot: boolean): void {
  const isNewcomer = hasNoPilot && isFreshDevice() && !(progress.coins > 0);
  clearBaseline();
  overwriteRecord(progress, createDefaultProgress());
  if (!isNewcomer && applyGameSyncData({})) sectionsChanged = true;
}

function refreshShip(): void {
  try {
    createPlayer();
  } catch (error) {
    console.warn("Cloud ship appearance could not be applied:", error);
  }
  ops.updateHud();
}

/** Reloads the page if the account came with sections that are only read at start-up. */
export function reloadForCloudState(isCurrent: () => boolean): void {
  if (!sectionsChanged) return;
  if (!storageWritable()) {
    accountStatus(
      `Connected as ${progress.playerName}. This browser blocks saved data (private mode or blocked cookies), so you will need to log in again on your next visit.`,
      "good",
    );
    return;
  }
  account.reloading = true;
  setTimeout(() => {
    account.reloading = isCurrent() && authenticated();
    if (account.reloading) location.reload();
  }, 100);
}
