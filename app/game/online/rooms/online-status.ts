/** The state of the connection to the online service, as the menu and the chat show it. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";

export const onlineStatus = {
  message: "Connecting to global chat...",
  tone: "" as "" | "good" | "error",
  /** The last fleet support. The chat shows it in place of the status until that changes. */
  lastSupport: "",
};

export function setOnlineStatus(message: string, tone: typeof onlineStatus.tone = ""): void {
  Object.assign(onlineStatus, { message, tone, lastSupport: "" });
  emit("onlineChanged");
}

exposeToConsole({ showOnline: () => emit("onlineChanged") });
