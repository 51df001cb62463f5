/** What the online service last had to say to the pilot, wherever the page shows it. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";

/** Something is new of the room, its pilots or the line to them. Whoever shows it draws it anew. */
export function showOnline(): void {
  emit("onlineChanged");
}

export const onlineStatus = {
  message: "Connecting to global chat...",
  tone: "" as "" | "good" | "error",
  /** What happened since; the chat tells it in place of the status. */
  news: "",
};

export function setOnlineStatus(message: string, tone: typeof onlineStatus.tone = ""): void {
  Object.assign(onlineStatus, { message, tone, news: "" });
  showOnline();
}

exposeToConsole({ showOnline });
