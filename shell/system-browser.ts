/** Opens links in the player's usual browser. */
import { spawn } from "node:child_process";
import { isAllowedExternalUrl } from "./allowed-links.ts";

/** The program that opens links on each system. The link is passed as an argument, never as part of a command line. */
const LAUNCHERS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
  darwin: ["open"],
};

/** Returns false for a link that the game may not open. Whether the system could open it isn't known yet. */
export function openExternal(link: unknown): boolean {
  if (!isAllowedExternalUrl(link)) return false;
  const [executable = "", ...args] = LAUNCHERS[process.platform] ?? ["xdg-open"];
  const launcher = spawn(executable, [...args, new URL(link).href], { detached: true, stdio: "ignore" });
  const logFailure = (reason: string) => console.warn("External link failed:", reason);
  launcher.on("error", (error) => logFailure(error.message));
  launcher.on("exit", (code) => code && logFailure(`${executable} ended with ${code}`));
  launcher.unref();
  return true;
}
