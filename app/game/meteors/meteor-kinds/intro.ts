/** Tells the pilot of a kind when it first comes: with what to do at the very first time, by its name in later runs. */
import { after, ops } from "../../core/operations";
import { safeStorageGet, safeStorageSet } from "../../core/storage";
import type { KindRow } from "./kinds.data";

const SEEN_KEY = "virizaTypesSeen";

const seenRun = new Set<string>();
let seenEver: string[] | undefined;

/** What is stored may be anything. */
function readSeen(): string[] {
  try {
    const stored: unknown = JSON.parse(safeStorageGet(SEEN_KEY) ?? "[]");
    return Array.isArray(stored) ? stored.filter((id) => typeof id === "string") : [];
  } catch {
    return [];
  }
}

export function announce({ id, name, hint, color }: KindRow): void {
  if (seenRun.has(id)) return;
  seenRun.add(id);
  seenEver ??= readSeen();
  const isNew = !seenEver.includes(id);
  if (isNew) {
    seenEver.push(id);
    safeStorageSet(SEEN_KEY, JSON.stringify(seenEver));
  }
  ops.showBanner({
    id: "mtIntro",
    about: "discovery",
    kicker: isNew ? "New meteor" : "Incoming",
    title: name,
    text: isNew ? hint : undefined,
    color: `#${color.toString(16).padStart(6, "0")}`,
    ms: isNew ? 4800 : 2000,
  });
}

after("startGame", "meteor-kinds", (started) => {
  if (started) seenRun.clear();
});
