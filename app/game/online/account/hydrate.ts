/** Loads an account's profile after a sign-in and joins it with what this device holds of the same pilot. */

import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/progress";
import type { AccountUser } from "../../core/service-types";
import { safeStorageSet } from "../../core/storage";
import { rebaseCoins } from "../../progress/coin-rebase";
import { refillRecord } from "../../progress/loaded-record";
import { sanitizePilotName } from "../../progress/pilot-name";
import { isPlainRecord, type PlainRecord } from "../../progress/plain-values";
import { FRESH_DEVICE_KEY } from "../first-visit";
import {
  applyCloudQuality,
  applyGameSyncData,
  applyMergedProfile,
  mergeCloudProfile,
  onlineProfilePayload,
  profileSignature,
} from "./cloud-profile";
import { inTurn, lastAgreed, noteAgreed, type ProfileAnswer } from "./last-agreed";
import { askService, INVALID_ANSWER } from "./requests";
import { account, announceAccountChange, authenticated, sameSignIn } from "./state";
import { LAST_ACCOUNT_KEY, lastKnownAccountId, storageWritable } from "./stored-sign-in";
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

/**
 * Nothing when the sign-in has changed meanwhile. `carryOver`: the account is new,
 * and this device's record moves into it.
 */
export async function hydrateOnlineProfile(
  token: string,
  user: AccountUser,
  isCurrent = sameSignIn(),
  carryOver = false,
): Promise<Hydration | undefined> {
  return inTurn(() => hydrate(token, user, isCurrent, carryOver));
}

async function hydrate(
  token: string,
  user: AccountUser,
  isCurrent: () => boolean,
  carryOver: boolean,
): Promise<Hydration | undefined> {
  if (!token || !user?.id) throw new Error(INVALID_ANSWER);
  const answer = await askService<ProfileAnswer>("/api/profile", { token });
  if (!isCurrent()) return;
  const serverProfile = isPlainRecord(answer.profile) ? answer.profile : undefined;
  upload.revision = Number(answer.revision) || 0;
  ops.saveProgress(true); // brings in what another tab has written

  const pilot = localPilot(user);
  upload.signature = serverProfile ? profileSignature(serverProfile) : "";
  if (serverProfile) takeServerProfile(user, answer, serverProfile, pilot === "same");
  else if (pilot !== "same" && !carryOver) startAfresh(pilot);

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
    const first = await askService<ProfileAnswer>("/api/profile", { method: "PUT", token, body });
    if (!isCurrent()) return;
    upload.revision = Number(first.revision) || 0;
    upload.signature = profileSignature(body.profile);
    noteAgreed(user.id, first);
  }
  account.hydratedId = user.id;
  ops.saveProgress(true); // in one go with what both sides now agree on
  if (!account.loggingIn) announceAccountChange();
  if (serverProfile || pilot === "other") showPilot();
  return { initialized: !serverProfile, serverProfile };
}

function takeServerProfile(user: AccountUser, answer: ProfileAnswer, server: PlainRecord, isSamePilot: boolean): void {
  const agreed = lastAgreed(user.id, answer);
  const isOurs = isSamePilot && (agreed.profile !== null || agreed.coins !== null);
  const { coins } = progress;
  const profile = isOurs ? mergeCloudProfile(onlineProfilePayload(), agreed.profile, server) : server;

  applyMergedProfile(profile, createDefaultProgress());
  if (applyGameSyncData(profile.syncData ?? {})) sectionsChanged = true;
  applyCloudQuality(profile);
  progress.coins = rebaseCoins(isOurs ? coins : 0, isOurs ? agreed.coins : null, server.coins, isOurs);
  noteAgreed(user.id, answer);
}

/** A new account begins with nothing, except for the settings that a newcomer has just made. */
function startAfresh(pilot: "other" | "nobody"): void {
  const isNewcomer = pilot === "nobody" && isFreshDevice() && !(progress.coins > 0);
  refillRecord(progress, createDefaultProgress());
  if (!isNewcomer && applyGameSyncData({})) sectionsChanged = true;
}

function isFreshDevice(): boolean {
  try {
    return sessionStorage.getItem(FRESH_DEVICE_KEY) === "1";
  } catch {
    return false;
  }
}

function showPilot(): void {
  try {
    ops.createPlayer();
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
