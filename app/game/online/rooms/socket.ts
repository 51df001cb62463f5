/** The page's WebSocket to the online service. It is open while a pilot is signed in, and reconnects by itself. */
import { socketAddress } from "../../core/browser/service-address";
import type { PageMessage, ServiceMessage } from "../../core/online-messages";
import { services } from "../../core/services";
import { setOnlineStatus } from "./online-status";

const KEEPALIVE_MS = 15_000;
/** The wait before reconnecting doubles with each failure. */
const FIRST_WAIT_MS = 1200;
const LONGEST_WAIT_MS = 5000;

let socket: WebSocket | null = null;
let keepaliveTimer = 0;
let reconnectTimer = 0;
let failures = 0;

const listener = { opened() {}, received(_message: ServiceMessage) {}, closed() {} };

/** Sets the functions that follow the socket. */
export function setSocketListener(functions: typeof listener): void {
  Object.assign(listener, functions);
}

export const isOpen = () => socket?.readyState === WebSocket.OPEN;

/** Opens a new socket in place of the present one. */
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
  setOnlineStatus("Connecting to online server...");

  // A socket that has been replaced may still fire events.
  const on = <Type extends keyof WebSocketEventMap>(type: Type, act: (event: WebSocketEventMap[Type]) => void) =>
    opened.addEventListener(type, (event) => socket === opened && act(event));
  on("open", () => {
    failures = 0;
    keepaliveTimer = window.setInterval(() => sendMessage({ type: "keepalive" }), KEEPALIVE_MS);
    listener.opened();
  });
  on("message", ({ data }) => {
    try {
      listener.received(JSON.parse(data));
    } catch (error) {
      console.warn("A message from the online server could not be handled:", error);
      setOnlineStatus("Invalid server response.", "error");
    }
  });
  on("error", () => setOnlineStatus("Cannot reach online server. Reconnecting...", "error"));
  on("close", () => {
    closeSocket();
    setOnlineStatus("Connection lost. Reconnecting...");
    openSocketIn(Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures++));
    listener.closed();
  });
}

/** Returns false if the socket isn't open. */
export function sendMessage(message: PageMessage): boolean {
  if (!socket || !isOpen()) return false;
  socket.send(JSON.stringify(message));
  return true;
}

/** Closes the socket and doesn't reconnect. */
export function closeSocket(): void {
  clearTimeout(reconnectTimer);
  clearInterval(keepaliveTimer);
  const closed = socket;
  socket = null;
  closed?.close();
}

/** Opens a socket after a delay, if a pilot is signed in by then. */
export function openSocketIn(ms = LONGEST_WAIT_MS): void {
  reconnectTimer = window.setTimeout(() => services.virizaOnlineProfile?.authenticated() && openSocket(), ms);
}
