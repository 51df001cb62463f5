/** Makes a live record of what came from outside: defaults for what is missing, every field of its kind. */
import type { ProgressRecord } from "../../core/state/progress";
import { GRAPHICS_QUALITY_PRESETS, ROLE_STATS } from "../../core/tables";
import { normalizeProgress } from "./normalize";
import { sanitizePilotName } from "./pilot-name";
import type { PlainRecord } from "./plain-values";

const SHIP_ROLES = new Set<unknown>(Object.keys(ROLE_STATS));

/** Later records win field by field over earlier ones. */
export function liveRecord(fallback: ProgressRecord, ...stored: PlainRecord[]): ProgressRecord {
  const loaded = normalizeProgress(Object.assign({ ...fallback }, ...stored));
  delete loaded.savedBy; // belongs to the stored copy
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

/** Puts another record's content in place of a record's own; the object stays the same. */
export function refillRecord(record: ProgressRecord, content: object): void {
  for (const key of Object.keys(record)) delete (record as unknown as PlainRecord)[key];
  Object.assign(record, content);
}
