/** Makes a live record of what the store held: defaults for what is missing, every field of its kind. */
import { clampUpgradeLevel } from "../core/lookups";
import type { ProgressRecord } from "../core/progress";
import { GRAPHICS_QUALITY_PRESETS } from "../core/tables";
import { sanitizePilotName } from "./pilot-name";
import { clampedNumber, isPlainRecord, type PlainRecord } from "./plain-values";
import { retireMeleeProgress } from "./retired-melee";
import { withoutToken } from "./stored-copies";

const SHIP_ROLES = new Set<unknown>(["vanguard", "guardian", "engineer", "artillery"]);

/** Later records win field by field over earlier ones. */
export function liveRecord(fallback: ProgressRecord, ...stored: PlainRecord[]): ProgressRecord {
  const loaded = withoutToken(Object.assign({ ...fallback }, ...stored));
  delete loaded.savedBy; // belongs to the stored copy
  const textOr = (value: unknown) => (typeof value === "string" ? value : "");
  const listOr = <T>(value: unknown, other: T[]) => (Array.isArray(value) ? value : other);
  const { graphicsQuality } = loaded;
  const isQuality = typeof graphicsQuality === "string" && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, graphicsQuality);

  Object.assign(loaded, {
    ownedCosmetics: listOr(loaded.ownedCosmetics, fallback.ownedCosmetics),
    ownedWeapons: listOr(loaded.ownedWeapons, fallback.ownedWeapons),
    completedQuests: listOr(loaded.completedQuests, []),
    completedDailyChallenges: listOr(loaded.completedDailyChallenges, []),
    completedWeeklyChallenges: listOr(loaded.completedWeeklyChallenges, []),
    weaponLevels: isPlainRecord(loaded.weaponLevels) ? loaded.weaponLevels : fallback.weaponLevels,
    healthLevel: clampUpgradeLevel(loaded.healthLevel),
    armorLevel: clampUpgradeLevel(loaded.armorLevel),
    bestCombo: clampedNumber(loaded.bestCombo),
    volume: clampedNumber(loaded.volume, 0.75, 0, 1),
    muted: Boolean(loaded.muted),
    pilotXp: clampedNumber(loaded.pilotXp),
    shipSkills: isPlainRecord(loaded.shipSkills) ? loaded.shipSkills : {},
    graphicsQuality: isQuality ? graphicsQuality : fallback.graphicsQuality,
    showFps: loaded.showFps !== false,
    autoQuality: loaded.autoQuality !== false,
    accountEmail: textOr(loaded.accountEmail),
    accountId: textOr(loaded.accountId),
    shipRole: SHIP_ROLES.has(loaded.shipRole) ? loaded.shipRole : "vanguard",
    playerName: sanitizePilotName(loaded.playerName),
    pilotCreatedAt: clampedNumber(loaded.pilotCreatedAt),
    totalRunsStarted: clampedNumber(loaded.totalRunsStarted),
    totalSectorsLaunched: clampedNumber(loaded.totalSectorsLaunched),
  });
  return retireMeleeProgress(loaded) as unknown as ProgressRecord;
}

/** Puts another record's content in place of a record's own; the object stays the same. */
export function refillRecord(record: ProgressRecord, content: object): void {
  for (const key of Object.keys(record)) delete (record as unknown as PlainRecord)[key];
  Object.assign(record, content);
}
