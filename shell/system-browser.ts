/** Opens links in the browser that the player uses for everything else. */
import { spawn } from "node:child_process";
import { isAllowedExternalUrl } from "./links.ts";

/** The program that does it on each system, with the link as an argument: no command line is put together. */
const OPENERS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
  darwin: ["open"],
};

/** False for a link that the game may not open; whether the system has opened the others comes out later. */
export function openExternal(link: unknown): boolean {
  if (!isAllowedExternalUrl(link)) return false;
  const [program = "", ...rest] = OPENERS[process.platform] ?? ["xdg-open"];
  const opener = spawn(program, [...rest, new URL(link).href], { detached: true, stdio: "ignore" });
  const complain = (reason: string) => console.warn("External link failed:", reason);
  opener.on("error", (error) => complain(error.message));
  opener.on("exit", (code) => code && complain(`${program} ended with ${code}`));
  opener.unref();
  return true;
}
