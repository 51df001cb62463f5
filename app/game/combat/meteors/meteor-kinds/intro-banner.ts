/** Introduces a meteor kind when it first spawns in a run. The banner includes a hint until the player has read it. */
import { cssColour } from "../../../core/browser/css-colour";
import { safeStorageSet, storedTexts } from "../../../core/browser/storage";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import type { KindRow } from "./kinds.data";

const SEEN_KEY = "virizaTypesSeen";

const seenRun = new Set<string>();
let seenEver: string[] | undefined;

export function showIntro({ id, name, hint, color }: KindRow): void {
  if (seenRun.has(id)) return;
  seenRun.add(id);
  seenEver ??= storedTexts(SEEN_KEY);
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

on("runStarted", () => {
  seenRun.clear();
});
