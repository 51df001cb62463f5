/** What the shell needs of whatever shows the game's window. */
import type { WindowState } from "../app/game/core/browser/desktop-shell.ts";
import type { Size } from "./window-size.ts";

/** Something that is asked for in a page, and where. */
export interface PageRequest {
  name: string;
  argument?: unknown;
  window: ShellWindow;
  /** The page's own frame, or one within it. */
  frame: string;
}

/** A line of the page's console. The level goes from 0 to 3, an error. */
export interface ConsoleLine {
  level: number;
  source: string;
  line: number;
  text: string;
}

export interface WindowOptions {
  /** Where the page's storage lies. */
  folder: string;
  /** Nobody sees the window, and tools from outside may look into it. */
  isHidden: boolean;
  /** Runs in the page before its own scripts. */
  firstScript?: string;
  answer(request: PageRequest): unknown;
  /** The page wanted to open a link in another window. */
  onNewWindow(link: string): void;
  onConsole?(line: ConsoleLine): void;
}

export interface ShellWindow {
  readonly isClosed: boolean;
  readonly mainFrame: string;
  /** Comes with the whole page; throws "code: description" when it cannot be had. */
  readonly loaded: Promise<void>;
  /** Comes once the window is closed, whoever closed it. */
  readonly closed: Promise<void>;
  close(): void;
  /** Brings the window before all others. */
  show(): Promise<void>;
  getState(): Promise<WindowState>;
  setFullscreen(wanted: boolean): Promise<void>;
  setResizable(wanted: boolean): Promise<void>;
  /** Runs a script in the page and gives its result, a promise's too. */
  run<T>(script: string): Promise<T>;
  /** Lays the page out for a size, whatever the window's is; null ends that. */
  measureAs(size: Size | null): Promise<void>;
}

export interface ShellHost {
  openWindow(options: WindowOptions): Promise<ShellWindow>;
}
