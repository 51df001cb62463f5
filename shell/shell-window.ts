/** The desktop window as the rest of the shell sees it. `browser-window.ts` implements it with a browser. */
import type { WindowState } from "../app/game/core/browser/desktop-shell.ts";
import type { Size } from "./window-size.ts";

/** A request that a page sends through `virizaShell`, with the frame that it comes from. */
export interface PageRequest {
  name: string;
  argument?: unknown;
  window: ShellWindow;
  /** The page's main frame, or an iframe in it. */
  frame: string;
}

/** A line of the page's console. Levels go from 0 (debug) to 3 (error). */
export interface ConsoleLine {
  level: number;
  source: string;
  line: number;
  text: string;
}

export interface WindowOptions {
  /** The folder for the page's storage. */
  folder: string;
  /** The window is invisible, and external tools can connect to it. */
  isHidden: boolean;
  /** Runs in the page before its own scripts. */
  firstScript?: string;
  /** Handles a request of the page and returns the response. */
  onRequest(request: PageRequest): unknown;
  /** Called when the page opens a link in a new window. */
  onNewWindow(link: string): void;
  onConsole?(line: ConsoleLine): void;
}

export interface ShellWindow {
  readonly isClosed: boolean;
  readonly mainFrame: string;
  /** Resolves once the page has loaded. Rejects with "code: description" if it can't be loaded. */
  readonly loaded: Promise<void>;
  /** Resolves once the window is closed, by the player or by the game. */
  readonly closed: Promise<void>;
  close(): void;
  /** Brings the window to the front. */
  show(): Promise<void>;
  getState(): Promise<WindowState>;
  setFullscreen(wanted: boolean): Promise<void>;
  setResizable(wanted: boolean): Promise<void>;
  /** Runs a script in the page and returns its result. Waits if that is a promise. */
  run<T>(script: string): Promise<T>;
  /** Lays out the page as if the window had this size; null ends that. */
  emulateSize(size: Size | null): Promise<void>;
}
