/** Tells the pilot of a kind when it first comes in a run: with what to do until that has been read, then by its name. */
import { cssColour } from "../../core/css-colour";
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
  ops.showBanner({
    id: "mtIntro",
    about: "discovery",
    kicker: isNew ? "New meteor" : "Incoming",
    title: name,
    text: isNew ? hint : undefined,
    color: cssColour(color),
    ms: isNew ? 4800 : 2000,
    onEnd: isNew ? (wasRead) => (wasRead ? remember(id) : seenRun.delete(id)) : undefined,
  });
}

function remember(id: string): void {
  seenEver?.push(id);
  safeStorageSet(SEEN_KEY, JSON.stringify(seenEver));
}

after("startGame", "meteor-kinds", (started) => {
  if (started) seenRun.clear();
});
