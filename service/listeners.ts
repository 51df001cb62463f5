/**
 * Accepts many new connections at once. From each listening socket, Node accepts only one per turn of its event loop, so
 * this adds copies of the server's socket. Sending it to a child process and back copies it.
 */
import { type ChildProcess, fork } from "node:child_process";
import { createServer, type Server } from "node:net";
import { fileURLToPath } from "node:url";

/** With fewer, the queue for new connections overflows in a flood, and callers only try again after a second. */
const COPIES = 400;

/**
 * The bare socket. If the server itself were sent, it would start in the child process, and connections would be lost
 * there.
 */
const bareSocket = (server: Server) => (server as Server & { _handle?: Server })._handle;

/**
 * Starts to listen on the copies, with the same length of the queue for new connections. Returns a function that closes
 * them.
 */
export function addListeners(server: Server, backlog: number): () => void {
  const copies: Server[] = [];
  if (process.platform === "win32") return () => {}; // there, Node accepts many anyway
  if (!bareSocket(server)) return () => {}; // a newer Node may have renamed it
  const warn = (error: unknown) => console.error("Only one connection is accepted at a time:", String(error));
  let child: ChildProcess;
  try {
    child = fork(fileURLToPath(new URL("./return-listener.mjs", import.meta.url)), { execArgv: [] });
  } catch (error) {
    warn(error); // for example, the system doesn't allow other processes
    return () => {};
  }
  child.on("error", warn);
  child.on("message", (_, copy) => {
    // The first two are the same as for HTTP servers. Reading begins when HTTP starts.
    const options = { allowHalfOpen: true, noDelay: true, pauseOnConnect: true };
    copies.push(createServer(options, (socket) => server.emit("connection", socket)).listen(copy, backlog));
    if (copies.length < COPIES) child.send("", bareSocket(server));
    else child.disconnect();
  });
  child.send("", bareSocket(server));
  return () => {
    child.off("error", warn).on("error", () => {}); // a copy may still be on its way
    child.kill();
    for (const copy of copies) copy.close();
  };
}
