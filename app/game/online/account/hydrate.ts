/** Loads an account's profile after a sign-in and joins it with what this device holds of the same pilot. */

import { createPlayer } from "../../combat/ships/player-ship";
import { askService, INVALID_ANSWER } from "../../core/browser/ask-service";
import { isFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageSet } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { paidTwice, rebaseCoins } from "../../progression/record/coin-rebase";
import { refillRecord } from "../../progression/record/loaded-record";
import { sanitizePilotName } from "../../progression/record/pilot-name";
import type { PlainRecord } from "../../progression/record/plain-values";
import {
  applyCloudQuality,
  applyGameSyncData,
  applyMergedProfile,
  mergeCloudProfile,
  onlineProfilePayload,
  profileSignature,
} from "./cloud-profile";
import { forgetAgreed, inTurn, lastAgreed, noteAgreed } from "./last-agreed";
import { leaveRecord, takeUpRecord } from "./left-records";
import { type ProfileAnswer, readProfileAnswer, readStoredProfile } from "./profile-answer";
import { type AccountUser, account, announceAccountChange, authenticated, sameSignIn } from "./state";
import { lastKnownAccountId, storageWritable } from "./stored-sign-in";
import { upload } from "./upload-state";
import { accountStatus } from "./view";

interface Hydration {
  /** The service had no profile yet. */
  initialized: boolean;
  serverProfile?: PlainRecord;
}

/** Sections in the store have changed: the rooms that keep them read them only when the page loads. */
let sectionsChanged = false;

/** Whose record this device holds. */
function localPilot(user: AccountUser): "same" | "other" | "nobody" {
  const previous = lastKnownAccountId();
  if (previous) return previous === user.id ? "same" : "other";
  const { usernameChosen, playerName } = progress;
  // A record from before accounts has a name and no account.
  const isNamed = usernameChosen && playerName.toLowerCase() !== sanitizePilotName(user.username).toLowerCase();
  return isNamed ? "other" : "nobody";
}

/** Nothing when the sign-in has changed meanwhile. */
export async function hydrateOnlineProfile(
  token: string,
  user: AccountUser,
  isCurrent = sameSignIn(),
): Promise<Hydration | undefined> {
  return inTurn(() => hydrate(token, user, isCurrent));
}

async function hydrate(token: string, user: AccountUser, isCurrent: () => boolean): Promise<Hydration | undefined> {
  if (!token || !user?.id) throw new Error(INVALID_ANSWER);
  let answer = readProfileAnswer(await askService("/api/profile", { token }));
  if (!isCurrent()) return;
  const serverProfile = answer.profile ?? undefined;
  upload.revision = answer.revision;
  ops.saveProgress(true); // brings in what another tab has written

  const pilot = localPilot(user);
  const isOwn = pilot === "same" || changePilots(user.id);
  upload.signature = serverProfile ? profileSignature(serverProfile) : "";
  if (serverProfile) takeServerProfile(user, answer, serverProfile);
  else if (!isOwn) startAfresh(pilot === "nobody");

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
    ops.saveProgress(true); // completes the record
    const body = { profile: onlineProfilePayload(), revision: upload.revision };
    answer = readStoredProfile(await askService("/api/profile", { method: "PUT", token, body }));
    if (!isCurrent()) return;
    upload.revision = answer.revision;
    upload.signature = profileSignature(body.profile);
  }
  account.hydratedId = user.id;
  noteAgreed(user.id, answer);
  if (!account.loggingIn) announceAccountChange();
  if (serverProfile || pilot === "other") showPilot();
  return { initialized: !serverProfile, serverProfile };
}

/** Another pilot's record steps aside; true when this one had left one here. */
function changePilots(accountId: string): boolean {
  leaveRecord(lastKnownAccountId());
  const left = takeUpRecord(accountId);
  if (left) replaceRecord(left);
  return left !== undefined;
}

function replaceRecord(profile: PlainRecord): void {
  applyMergedProfile(profile, createDefaultProgress());
  if (applyGameSyncData(profile.syncData)) sectionsChanged = true;
}

function takeServerProfile(user: AccountUser, answer: ProfileAnswer, server: PlainRecord): void {
  const agreed = lastAgreed(user.id, answer);
  const isOurs = agreed.profile !== null || agreed.coins !== null;
  if (!isOurs) forgetAgreed();
  const own = onlineProfilePayload();
  const profile = isOurs ? mergeCloudProfile(own, agreed.profile, server) : server;

  replaceRecord(profile);
  applyCloudQuality(profile);
  const twice = paidTwice(own, agreed.profile, server);
  progress.coins = rebaseCoins(own.coins, isOurs ? agreed.coins : null, server.coins, isOurs, twice);
}

/** A new account begins with nothing, except for the settings that a newcomer has just made. */
function startAfresh(isUnknown: boolean): void {
  const isNewcomer = isUnknown && isFreshDevice() && !(progress.coins > 0);
  forgetAgreed();
  refillRecord(progress, createDefaultProgress());
  if (!isNewcomer && applyGameSyncData({})) sectionsChanged = true;
}

function showPilot(): void {
  try {
    createPlayer();
  } catch (error) {
    console.warn("Cloud ship appearance could not be applied:", error);
  }
  ops.updateHud();
}

/** Reloads the page when the account brought sections that only a start reads. */
export function reloadForCloudState(isCurrent: () => boolean): void {
  if (!sectionsChanged) return;
  if (!storageWritable()) {
    accountStatus(
      `Connected as ${progress.playerName}. This browser blocks saved data (private mode or blocked cookies), so you will need to log in again on your next visit.`,
      "good",
    );
    return;
  }
  setTimeout(() => {
    if (isCurrent() && authenticated()) location.reload();
  }, 100);
}
