/**
 * Accepts many new connections at once, and lets them wait for their turn before anything is done for them. In a flood,
 * accepting must be quick: when the system's queue is full, callers only try again after a second.
 *
 * From each listening socket, Node accepts only one connection per turn of its event loop, so this adds copies of the
 * server's socket. Sending it to a child process and back copies it.
 */
import { type ChildProcess, fork } from "node:child_process";
import { createServer, type Server } from "node:net";
import { fileURLToPath } from "node:url";
import type { NewConnections } from "./connections.ts";

/** With fewer, the queue for new connections overflows in a flood. */
const COPIES = 400;

/** A connection as Node itself knows it. Creating a `Socket` for it takes several times as long as accepting it. */
interface BareConnection {
  getpeername(result: { address?: string }): void;
  close(): void;
}

/** Typed as a server, because it can be sent to another process like one. */
type BareSocket = Server & { onconnection?(error: unknown, connection?: BareConnection): void };

/**
 * The bare socket. If the server itself were sent, it would start in the child process, and connections would be lost
 * there.
 */
const bareSocket = (server: Server) => (server as Server & { _handle?: BareSocket })._handle;

/** Returns a function that lets a connection wait, before it is accepted as usual. */
function acceptLater(server: Server, accept: NonNullable<BareSocket["onconnection"]>, newConnections: NewConnections) {
  return (error: unknown, connection?: BareConnection) => {
    if (!connection) return accept(error);
    const peer: { address?: string } = {};
    connection.getpeername(peer);
    if (!peer.address) return connection.close(); // the caller has already left
    const start = () => {
      if (server.listening) accept(error, connection);
      else connection.close(); // the server has been closed in the meantime
    };
    newConnections(peer.address, start, () => connection.close());
  };
}

/**
 * Starts to listen on the copies, with the same length of the queue for new connections. Returns a function that closes
 * them.
 */
export function addListeners(server: Server, backlog: number, newConnections: NewConnections): () => void {
  const copies: Server[] = [];
  const socket = bareSocket(server);
  if (!socket?.onconnection) return () => {}; // a newer Node may have renamed it
  const onconnection = acceptLater(server, socket.onconnection.bind(socket), newConnections);
  socket.onconnection = onconnection;
  if (process.platform === "win32") return () => {}; // there, Node accepts many anyway
  const warn = (error: unknown) => console.error("Only one connection is accepted at a time:", String(error));
  let child: ChildProcess;
  try {
    child = fork(fileURLToPath(new URL("./return-listener.mjs", import.meta.url)), { execArgv: [] });
  } catch (error) {
    warn(error); // for example, the system doesn't allow other processes
    return () => {};
  }
  child.on("error", warn);
  child.on("message", (_, received) => {
    const copy = createServer().listen(received, backlog);
    Object.assign(bareSocket(copy) as BareSocket, { onconnection });
    copies.push(copy);
    if (copies.length < COPIES) child.send("", socket);
    else child.disconnect();
  });
  child.send("", socket);
  return () => {
    child.off("error", warn).on("error", () => {}); // a copy may still be on its way
    child.kill();
    for (const copy of copies) copy.close();
  };
}
