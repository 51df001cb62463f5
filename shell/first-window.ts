/**
 * The player has one window. Whoever starts the game a second time only asks the first one to show itself, over a socket
 * that lies beside the player's data.
 */
import { createHash } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { join } from "node:path";

const PATIENCE_MS = 10_000;

function socketOf(folder: string): string {
  if (process.platform !== "win32") return join(folder, "window");
  return `\\\\.\\pipe\\kalvion-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
}

/** True for the first: from then on `show` is called when another one comes. */
async function listen(path: string, show: () => Promise<void>): Promise<boolean> {
  const server = createServer((caller) => {
    caller.on("error", () => {});
    show().then(
      () => caller.end("shown"),
      () => caller.end(),
    );
  });
  server.unref();
  return new Promise((resolve, reject) => {
    server.once("listening", () => resolve(true));
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(false) : reject(error),
    );
    server.listen(path);
  });
}

/** What the first window says; undefined when there is none, and only its socket was left. */
async function callFirst(path: string): Promise<string | undefined> {
  return new Promise((resolve) => {
    let answer = "";
    const call = connect(path);
    call.setTimeout(PATIENCE_MS, () => call.destroy());
    call.setEncoding("utf8").on("data", (text) => {
      answer += text;
    });
    call.once("error", () => resolve(undefined)).once("close", () => resolve(answer));
  });
}

/** True if this is the player's only window, false once the other one has come forward. */
export async function isFirstWindow(folder: string, show: () => Promise<void>): Promise<boolean> {
  const path = socketOf(folder);
  if (await listen(path, show)) return true;
  const answer = await callFirst(path);
  if (answer === "shown") return false;
  if (answer !== undefined) {
    throw new Error("Kalvion is open already, but its window does not answer. Close it and start the game again.");
  }
  rmSync(path, { force: true });
  return listen(path, show);
}
