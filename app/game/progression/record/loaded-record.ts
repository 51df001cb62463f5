/** Turns loaded data into a valid pilot's record. */
import type { ProgressRecord } from "../../core/state/progress";
import { GRAPHICS_QUALITY_PRESETS, ROLE_STATS } from "../../core/tables";
import { normalizeProgress } from "./normalize";
import { sanitizePilotName } from "./pilot-name";
import type { PlainRecord } from "./plain-values";

const SHIP_ROLES = new Set<unknown>(Object.keys(ROLE_STATS));

/** Combines the defaults with one or more stored records, in which later ones win, and makes every field valid. */
export function toProgressRecord(fallback: ProgressRecord, ...stored: PlainRecord[]): ProgressRecord {
  const loaded = normalizeProgress(Object.assign({ ...fallback }, ...stored));
  delete loaded.savedBy; // only for the stored copy: see shared-copy.ts
  const textOr = (value: unknown) => (typeof value === "string" ? value : "");
  const { graphicsQuality } = loaded;
  const isQuality = typeof graphicsQuality === "string" && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, graphicsQuality);

  Object.assign(loaded, {
    muted: Boolean(loaded.muted),
    graphicsQuality: isQuality ? graphicsQuality : fallback.graphicsQuality,
    showFps: loaded.showFps !== false,
    autoQuality: loaded.autoQuality !== false,
    accountEmail: textOr(loaded.accountEmail),
    accountId: textOr(loaded.accountId),
    shipRole: SHIP_ROLES.has(loaded.shipRole) ? loaded.shipRole : "vanguard",
    playerName: sanitizePilotName(loaded.playerName),
  });
  return loaded as unknown as ProgressRecord;
}

/** Replaces a record's content, but keeps the object itself, to which the whole game refers. */
export function overwriteRecord(record: ProgressRecord, content: object): void {
  for (const key of Object.keys(record)) delete (record as unknown as PlainRecord)[key];
  Object.assign(record, content);
}
