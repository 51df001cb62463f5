/**
 * The page's WebSocket to the online service. It is open while a pilot is signed in, and reconnects by itself.
 *
 * When the network fails, browsers keep a socket open for a minute or longer. So it is also replaced when it has been
 * silent for too long.
 */
import { socketAddress } from "../../core/browser/service-address";
import { on } from "../../core/moments";
import { LINE_LOST, type PageMessage, type ServiceMessage } from "../../core/online-messages";
import { services } from "../../core/services";
import { setOnlineStatus } from "./online-status";

const KEEPALIVE_MS = 15_000;
/** The wait before reconnecting doubles with each failure. */
const FIRST_WAIT_MS = 1200;
const LONGEST_WAIT_MS = 5000;
const WATCH_MS = 500;
/** For the service to accept a new socket. */
const HANDSHAKE_MS = 8000;

let socket: WebSocket | null = null;
let keepaliveTimer = 0;
let reconnectTimer = 0;
let failures = 0;
/**
 * In ms, counted by a timer. Time in which the page was suspended doesn't count, because its messages are still to
 * come.
 */
let silence = 0;

const listener = {
  opened() {},
  received(_message: ServiceMessage) {},
  closed() {},
  /** How long the open socket may be silent, in ms. */
  longestSilence: () => Number.POSITIVE_INFINITY,
};

/** Sets the functions that follow the socket. */
export function setSocketListener(functions: typeof listener): void {
  Object.assign(listener, functions);
}

export const isOpen = () => socket?.readyState === WebSocket.OPEN;

/** Whether the connection was lost, and the service hasn't answered since. */
export const isReconnecting = () => failures > 0;

/** Opens a new socket in place of the current one. */
export function openSocket(): void {
  closeSocket();
  let opened: WebSocket;
  try {
    opened = new WebSocket(socketAddress());
  } catch {
    setOnlineStatus("Invalid server address.", "error");
    return;
  }
  socket = opened;
  silence = 0;
  setOnlineStatus("Connecting to online server...");

  // A socket that has been replaced may still fire events.
  const listen = <Type extends keyof WebSocketEventMap>(type: Type, act: (event: WebSocketEventMap[Type]) => void) =>
    opened.addEventListener(type, (event) => socket === opened && act(event));
  listen("open", () => {
    silence = 0;
    keepaliveTimer = window.setInterval(() => sendMessage({ type: "keepalive" }), KEEPALIVE_MS);
    listener.opened();
  });
  listen("message", ({ data }) => {
    silence = failures = 0;
    try {
      listener.received(JSON.parse(data));
    } catch (error) {
      console.warn("A message from the online server could not be handled:", error);
      setOnlineStatus("Invalid server response.", "error");
    }
  });
  listen("error", () => setOnlineStatus("Cannot reach online server. Reconnecting...", "error"));
  listen("close", reconnect);
}

function reconnect(): void {
  closeSocket(LINE_LOST);
  openSocketIn(Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures++));
  setOnlineStatus("Connection lost. Reconnecting...");
  listener.closed();
}

function watchSilence(): void {
  if (!socket || document.hidden) return; // a hidden page sends no pings, so there may be nothing to answer
  silence += WATCH_MS;
  if (silence > (isOpen() ? listener.longestSilence() : HANDSHAKE_MS)) reconnect();
}

on("ready", () => {
  setInterval(watchSilence, WATCH_MS);
});

/** Returns false if the socket isn't open. */
export function sendMessage(message: PageMessage): boolean {
  if (!socket || !isOpen()) return false;
  socket.send(JSON.stringify(message));
  return true;
}

/** Closes the socket and doesn't reconnect. */
export function closeSocket(code?: number): void {
  clearTimeout(reconnectTimer);
  clearInterval(keepaliveTimer);
  const closed = socket;
  socket = null;
  closed?.close(code);
}

/** Opens a socket after a delay, if a pilot is signed in by then. */
export function openSocketIn(ms = LONGEST_WAIT_MS): void {
  reconnectTimer = window.setTimeout(() => services.virizaOnlineProfile?.authenticated() && openSocket(), ms);
}
