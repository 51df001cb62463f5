/** What the service answers about a profile, checked. An answer that lacks what it must hold is none: nothing is taken from it. */
import { INVALID_ANSWER } from "../../core/browser/ask-service";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { soundSections } from "./cloud-profile";

export interface ProfileAnswer {
  /** Null while the service has none. */
  profile: PlainRecord | null;
  revision: number;
  /** Number of the last upload that it took, by the page that sent it. */
  uploads?: Record<string, number>;
}

const isProfile = (value: unknown): value is PlainRecord => isPlainRecord(value) && Number.isFinite(value.coins);

export function readProfileAnswer(answer: unknown): ProfileAnswer {
  const { profile, revision, uploads } = isPlainRecord(answer) ? answer : {};
  if (!Number.isSafeInteger(revision) || (profile !== null && !isProfile(profile))) throw new Error(INVALID_ANSWER);
  return {
    profile: profile && { ...profile, syncData: soundSections(profile.syncData) },
    revision: revision as number,
    uploads: isPlainRecord(uploads) ? (uploads as Record<string, number>) : {},
  };
}

/** The answer to an upload that the service has taken: it says what is stored now. */
export function readStoredProfile(answer: unknown): ProfileAnswer & { profile: PlainRecord } {
  const { profile, ...rest } = readProfileAnswer(answer);
  if (!profile) throw new Error(INVALID_ANSWER);
  return { profile, ...rest };
}
