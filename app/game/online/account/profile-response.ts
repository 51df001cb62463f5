/** Checks what the service responds about a profile. A response with a missing part is rejected as a whole. */
import { INVALID_ANSWER } from "../../core/browser/ask-service";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { validSections } from "./cloud-profile";

export interface ProfileResponse {
  /** Null if the service has none yet. */
  profile: PlainRecord | null;
  revision: number;
  /** By page: the number of its last upload that the service has stored. */
  uploads?: Record<string, number>;
}

const isProfile = (value: unknown): value is PlainRecord => isPlainRecord(value) && Number.isFinite(value.coins);

export function readProfileResponse(response: unknown): ProfileResponse {
  const { profile, revision, uploads } = isPlainRecord(response) ? response : {};
  if (!Number.isSafeInteger(revision) || (profile !== null && !isProfile(profile))) throw new Error(INVALID_ANSWER);
  return {
    profile: profile && { ...profile, syncData: validSections(profile.syncData) },
    revision: revision as number,
    uploads: isPlainRecord(uploads) ? (uploads as Record<string, number>) : {},
  };
}

/** Reads the response to a successful upload, which contains the profile as it is stored now. */
export function readStoredProfile(response: unknown): ProfileResponse & { profile: PlainRecord } {
  const { profile, ...others } = readProfileResponse(response);
  if (!profile) throw new Error(INVALID_ANSWER);
  return { profile, ...others };
}
