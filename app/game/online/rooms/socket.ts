/**
 * The page's one socket to the online service. It stands as long as a pilot is signed in, and comes back by itself. What a
 * socket says that another one has replaced is nobody's.
 */
import { socketAddress } from "../../core/browser/service-address";
import { services } from "../../core/services";
import { setOnlineStatus } from "./online-status";

const KEEPALIVE_MS = 15_000;
/** A lost line is tried again after the first wait, then after twice as long each time, up to the longest. */
const FIRST_WAIT_MS = 1200;
const LONGEST_WAIT_MS = 5000;

/** One JSON object a frame. */
export interface OnlineMessage {
  type: string;
  [field: string]: unknown;
}

let socket: WebSocket | null = null;
let keepalive = 0;
let nextTry = 0;
let failures = 0;

/** Who listens to the line. */
const listener = { opened() {}, heard(_message: OnlineMessage) {}, closed() {} };

export function listen(to: typeof listener): void {
  Object.assign(listener, to);
}

export const isOpen = () => socket?.readyState === WebSocket.OPEN;

export function openSocket(): void {
  dropSocket();
  let opened: WebSocket;
  try {
    opened = new WebSocket(socketAddress());
  } catch {
    setOnlineStatus("Invalid server address.", "error");
    return;
  }
  socket = opened;
  setOnlineStatus("Connecting to online server...");

  const on = <Type extends keyof WebSocketEventMap>(type: Type, act: (event: WebSocketEventMap[Type]) => void) =>
    opened.addEventListener(type, (event) => socket === opened && act(event));
  on("open", () => {
    failures = 0;
    keepalive = window.setInterval(() => say({ type: "keepalive" }), KEEPALIVE_MS);
    listener.opened();
  });
  on("message", ({ data }) => {
    try {
      listener.heard(JSON.parse(data));
    } catch (error) {
      console.warn("A message of the online server could not be followed:", error);
      setOnlineStatus("Invalid server response.", "error");
    }
  });
  on("error", () => setOnlineStatus("Cannot reach online server. Reconnecting...", "error"));
  on("close", () => {
    dropSocket();
    setOnlineStatus("Connection lost. Reconnecting...");
    openSocketIn(Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures++));
    listener.closed();
  });
}

/** Sends a message; false while the line is down. */
export function say(message: OnlineMessage): boolean {
  if (!socket || !isOpen()) return false;
  socket.send(JSON.stringify(message));
  return true;
}

/** Gives up the socket, and any wait for the next one. */
export function dropSocket(): void {
  clearTimeout(nextTry);
  clearInterval(keepalive);
  const dropped = socket;
  socket = null;
  dropped?.close();
}

/** While a pilot is signed in there is a line, also soon after somebody has closed it. */
export function openSocketIn(ms = LONGEST_WAIT_MS): void {
  nextTry = window.setTimeout(() => services.virizaOnlineProfile?.authenticated() && openSocket(), ms);
}
