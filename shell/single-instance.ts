/**
 * Only one desktop window can be open at a time. When the game is started again, the new process asks the first one,
 * through a socket in the player's data folder, to bring its window to the front, and ends.
 */
import { createHash } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { join } from "node:path";

const TIMEOUT_MS = 10_000;

function socketPath(folder: string): string {
  if (process.platform !== "win32") return join(folder, "window");
  return `\\\\.\\pipe\\kalvion-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
}

/** Returns true for the first process. From then on, `show` is called whenever the game is started again. */
async function listen(path: string, show: () => Promise<void>): Promise<boolean> {
  const server = createServer((connection) => {
    connection.on("error", () => {});
    show().then(
      () => connection.end("shown"),
      () => connection.end(),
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

/** Returns the first process's response. Undefined if that process has ended and only its socket is left. */
async function askFirstInstance(path: string): Promise<string | undefined> {
  return new Promise((resolve) => {
    let answer = "";
    const connection = connect(path);
    connection.setTimeout(TIMEOUT_MS, () => connection.destroy());
    connection.setEncoding("utf8").on("data", (text) => {
      answer += text;
    });
    connection.once("error", () => resolve(undefined)).once("close", () => resolve(answer));
  });
}

/** Returns true if no other window is open, and false once the other window has come to the front. */
export async function isFirstInstance(folder: string, show: () => Promise<void>): Promise<boolean> {
  const path = socketPath(folder);
  if (await listen(path, show)) return true;
  const answer = await askFirstInstance(path);
  if (answer === "shown") return false;
  if (answer !== undefined) {
    throw new Error("Kalvion is open already, but its window does not answer. Close it and start the game again.");
  }
  rmSync(path, { force: true });
  return listen(path, show);
}
