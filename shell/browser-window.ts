/** The desktop window: a browser window, controlled through the browser's DevTools protocol. */
import type { ChildProcess } from "node:child_process";
import { readFileSync } from "node:fs";
import type { Readable, Writable } from "node:stream";
import type { WindowState } from "../app/game/core/browser/desktop-shell.ts";
import { startBrowser } from "./browser-process.ts";
import { BrowserProtocol, type Fields } from "./browser-protocol.ts";
import type { ShellWindow, WindowOptions } from "./shell-window.ts";
import { type Area, DEFAULT_AREA, type Size, windowSize } from "./window-size.ts";

/**
 * The browser stores the player's progress under this address, so it must stay the same whatever port the game is
 * served on.
 */
const HOST = "kalvion.localhost";
/**
 * Without a port this means port 80, which the resolver rule in `openBrowserWindow` maps to the
 * real one. The final slash counts, since `#guardPage` compares this text with a request's
 * address.
 */
const ADDRESS = `http://${HOST}/`;

/** Shown until the bridge is installed. Then the game's page is loaded. */
const FIRST_PAGE = "data:text/html,<title>Kalvion</title><body bgcolor=020711>";

const readScript = (name: string) => readFileSync(new URL(name, import.meta.url), "utf8");

/** Opens the desktop window. `port`: where the game's page is served on this machine. */
export async function openBrowserWindow(port: number, options: WindowOptions): Promise<ShellWindow> {
  const flags = [`--host-resolver-rules=MAP ${HOST}:80 127.0.0.1:${port}`];
  const [process, errorOutput] = startBrowser({ ...options, page: FIRST_PAGE, flags });
  const window = new BrowserWindow(process, options);
  try {
    await window.open();
    return window;
  } catch (error) {
    // A browser that has started but can't be controlled would stay behind without this. Its own
    // error output is preferred to the caught error, which is used when that output is empty.
    process.kill();
    throw new Error(`The browser could not open Kalvion's window: ${errorOutput() || error}`);
  }
}

/** Levels of the console's message types; all others are 1. */
const LEVELS: Record<string, number> = { debug: 0, verbose: 0, warning: 2, error: 3, assert: 3 };

class BrowserWindow implements ShellWindow {
  isClosed = false;
  mainFrame = "";
  readonly loaded: Promise<void>;
  readonly closed: Promise<void>;

  readonly #browser: BrowserProtocol;
  readonly #options: WindowOptions;
  /** The protocol's session for the page. */
  #session = "";
  /** The frame of each script context. */
  readonly #frames = new Map<number, string>();
  #windowId = 0;
  #minSize: Size = { width: 0, height: 0 };
  /** The last size that the player has chosen, apart from maximized and fullscreen. */
  #size: Size = this.#minSize;
  #isResizable = true;

  constructor(process: ChildProcess, options: WindowOptions) {
    this.#options = options;
    // With `--remote-debugging-pipe`, Chromium reads commands from descriptor 3 and writes
    // responses and events to descriptor 4.
    this.#browser = new BrowserProtocol(process.stdio[3] as Writable, process.stdio[4] as Readable);
    this.closed = new Promise((resolve) => {
      const end = () => {
        this.isClosed = true;
        resolve();
      };
      // A process that can't be spawned may emit "error" without "exit", so either one settles
      // `closed`.
      process.once("exit", end).once("error", end);
    });
    // The listeners must exist before `open` enables the events of `Fetch` and `Page`, or the
    // first load could be missed.
    this.loaded = this.#guardPage();
    this.loaded.catch(() => {}); // an error reaches those who await `loaded`
  }

  /**
   * The order matters: attaching gives the session that `#command` needs, and the bridge and the
   * request guard must be in place before the last step loads the game.
   */
  async open(): Promise<void> {
    const page = new Promise<Fields>((resolve) => this.#browser.on("Target.attachedToTarget", resolve));
    // With `flatten`, the messages of a page's session use the same pipe and carry its id.
    // `waitForDebuggerOnStart` holds new pages before they run, which gives `#closePopup` time to
    // act.
    const attaching = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter: [{ type: "page" }] };
    await this.#browser.send("Target.setAutoAttach", attaching);
    // If the browser ends before it reports a page, `page` never settles, and this rejection stops
    // the wait. The race also handles the rejection that comes when the window is closed normally
    // later on.
    const ended = this.closed.then((): Fields => Promise.reject(new Error("it has ended")));
    const { sessionId, targetInfo } = await Promise.race([page, ended]);
    this.#session = sessionId;
    this.mainFrame = targetInfo.targetId;
    // Replaces the listener above, as there is one for each event: from here on, a newly attached
    // page is a popup.
    this.#browser.on("Target.attachedToTarget", (other) => this.#closePopup(other.targetInfo));
    // When the game's own page goes away, the whole browser is asked to end, which settles
    // `closed`.
    this.#browser.on("Target.detachedFromTarget", (gone) => gone.sessionId === sessionId && this.close());

    await this.#placeWindow();
    await this.#installBridge();
    await this.#command("Page.enable");
    const documents = { urlPattern: "*", resourceType: "Document" };
    // The request stage can stop a document before it is fetched; the response stage tells
    // `#guardPage` the status.
    const patterns = ["Request", "Response"].map((requestStage) => ({ ...documents, requestStage }));
    await this.#command("Fetch.enable", { patterns });
    await this.#browser.send("Browser.grantPermissions", { permissions: [] }); // denies all permissions
    await this.run(`location.replace("${ADDRESS}")`);
  }

  #command(command: string, params?: Fields): Promise<Fields> {
    return this.#browser.send(command, params, this.#session);
  }

  /**
   * Keeps the page where it is: only the game's own document may load or reload. Returns a promise for the first load.
   */
  #guardPage(): Promise<void> {
    return new Promise((resolve, reject) => {
      let hasLoaded = false;
      this.#browser.on("Fetch.requestPaused", ({ requestId, frameId, request, ...response }) => {
        const isGame = frameId === this.mainFrame && request.url.split(/[?#]/)[0] === ADDRESS;
        // In the request stage both fields are undefined, so the request neither fails nor counts
        // as loaded. In the response stage a 200 sets `hasLoaded`, and a 404 or an error reason,
        // which is a string, rejects the promise. Once the promise has settled, later reloads
        // don't change it.
        const code = response.responseErrorReason ?? response.responseStatusCode;
        const hasFailed = typeof code === "string" || code >= 400;
        if (isGame && hasFailed) reject(new Error(`${code}: ${request.url} could not be loaded`));
        hasLoaded ||= isGame && code !== undefined && !hasFailed;
        const handling = isGame
          ? this.#command("Fetch.continueRequest", { requestId })
          : this.#command("Fetch.failRequest", { requestId, errorReason: "Aborted" });
        handling.catch(() => {}); // the request has already ended
      });
      // The first page can fire this event too, so it doesn't count until the game's document has
      // had a good response.
      this.#browser.on("Page.loadEventFired", () => hasLoaded && resolve());
    });
  }

  /** A window has opened in spite of `page-restrictions.js`. It is closed before it shows anything. */
  #closePopup({ targetId }: Fields): void {
    this.#browser.send("Target.closeTarget", { targetId }).catch(() => {});
  }

  /**
   * The listeners come before `Runtime.enable`, because enabling it reports the script contexts
   * that exist already. The script must be registered before the game loads, since it runs in
   * documents created afterwards.
   */
  async #installBridge(): Promise<void> {
    const browser = this.#browser;
    browser.on("Runtime.executionContextCreated", ({ context }) => {
      this.#frames.set(context.id, context.auxData.frameId);
    });
    browser.on("Runtime.executionContextsCleared", () => this.#frames.clear());
    browser.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      this.#handleRequest(payload, executionContextId).catch(() => {}); // the page has been closed in the meantime
    });
    browser.on("Page.windowOpen", ({ url }) => this.#options.onNewWindow(url));
    await this.#forwardConsole();
    await this.#command("Runtime.enable");
    await this.#command("Runtime.addBinding", { name: "kalvionRequest" });
    // One source keeps the order: the bridge takes `kalvionRequest` from the page first, then come
    // the restrictions and the caller's script.
    const source =
      readScript("page-bridge.js") + readScript("page-restrictions.js") + (this.#options.firstScript ?? "");
    await this.#command("Page.addScriptToEvaluateOnNewDocument", { source });
  }

  async #handleRequest(payload: string, contextId: number): Promise<void> {
    const { id, name, argument } = JSON.parse(payload);
    // The page sends this on each resize without an id, so it gets no answer, but `#enforceSize`
    // sends a `windowState` message.
    if (name === "resized") return this.#enforceSize();
    const frame = this.#frames.get(contextId) ?? "";
    const answer = await this.#options.onRequest({ name, argument, window: this, frame });
    // The answer goes to the context that asked. If that document has gone, the command fails and
    // the caller of this method ignores it.
    await this.#sendToPage({ id, answer }, contextId);
  }

  async #sendToPage(message: Fields, contextId?: number): Promise<void> {
    // JSON is also a valid JavaScript expression, so the message can stand in the script as it is.
    const expression = `dispatchEvent(new CustomEvent("kalvion-shell", { detail: ${JSON.stringify(message)} }))`;
    await this.#command("Runtime.evaluate", { expression, contextId });
  }

  async #forwardConsole(): Promise<void> {
    const { onConsole } = this.#options;
    if (!onConsole) return;
    const report = (level: string, text: string, { url = "", lineNumber = 0 }: Fields = {}) =>
      onConsole({ level: LEVELS[level] ?? 1, source: url, line: lineNumber, text });
    this.#browser.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
      report(
        type,
        args.map((part: Fields) => part.value ?? part.description ?? "").join(" "),
        stackTrace?.callFrames[0],
      );
    });
    this.#browser.on("Runtime.exceptionThrown", ({ exceptionDetails: fault }) => {
      report("error", fault.exception?.description ?? fault.text, fault);
    });
    this.#browser.on("Log.entryAdded", ({ entry }) => report(entry.level, entry.text, entry));
    await this.#command("Log.enable");
  }

  async #placeWindow(): Promise<void> {
    const script =
      "({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })";
    const reported = await this.run<Area>(script);
    // The page may report an empty screen, from which no useful window size could be derived.
    const area = reported.width > 0 && reported.height > 0 ? reported : DEFAULT_AREA;
    const { start, minSize, isMaximized } = windowSize(area);
    this.#minSize = minSize;
    this.#size = start;
    this.#windowId = (await this.#browser.send("Browser.getWindowForTarget", { targetId: this.mainFrame })).windowId;
    // An area from 0 with width 1920 and a window of 1280 give 320. A window wider than the area
    // gives 0, not a negative offset, so its left edge stays within the area.
    const middle = (from: number, whole: number, part: number) => Math.round(from + Math.max(0, whole - part) / 2);
    const left = middle(area.left, area.width, start.width);
    const top = middle(area.top, area.height, start.height);
    await this.#setBounds({ left, top, ...start });
    // A separate command, because the protocol doesn't accept a position or size together with
    // this state. The normal bounds set before are what the window returns to.
    if (isMaximized && !this.#options.isHidden) await this.#setBounds({ windowState: "maximized" });
  }

  async #getBounds(): Promise<Fields> {
    return (await this.#browser.send("Browser.getWindowBounds", { windowId: this.#windowId })).bounds;
  }

  async #setBounds(bounds: Fields): Promise<void> {
    await this.#browser.send("Browser.setWindowBounds", { windowId: this.#windowId, bounds });
  }

  /** Browser windows have no minimum size and can always be resized, so this resets the size if necessary. */
  async #enforceSize(): Promise<void> {
    const { windowState, width, height } = await this.#getBounds();
    if (windowState === "normal") {
      const minSize = this.#minSize;
      const wanted = { width: Math.max(width, minSize.width), height: Math.max(height, minSize.height) };
      // With a minimum of 800 by 600, dragging to 700 by 900 stores 800 by 900 and sets the window
      // to that. The resize event this causes then finds equal sizes and sets nothing. While the
      // window isn't resizable, `#size` keeps its old value, so dragging is undone.
      if (this.#isResizable) this.#size = wanted;
      if (width !== this.#size.width || height !== this.#size.height) await this.#setBounds(this.#size);
    }
    // Sent in all window states, so the page also learns of a fullscreen change that it didn't
    // request.
    await this.#sendToPage({ kind: "windowState", detail: await this.getState() });
  }

  async getState(): Promise<WindowState> {
    return { fullscreen: (await this.#getBounds()).windowState === "fullscreen", resizable: this.#isResizable };
  }

  async setFullscreen(wanted: boolean): Promise<void> {
    // "normal" restores the window as it was before fullscreen, even if it was maximized. Outside fullscreen it would
    // undo maximizing.
    if ((await this.getState()).fullscreen !== wanted) {
      await this.#setBounds({ windowState: wanted ? "fullscreen" : "normal" });
    }
  }

  async setResizable(wanted: boolean): Promise<void> {
    // Nothing changes in the browser itself; the next resize event applies this in `#enforceSize`.
    this.#isResizable = wanted;
  }

  async show(): Promise<void> {
    // Restoring is limited to a minimized window, because "normal" would undo maximized or
    // fullscreen.
    if ((await this.#getBounds()).windowState === "minimized") await this.#setBounds({ windowState: "normal" });
    await this.#command("Page.bringToFront");
  }

  close(): void {
    // This is just a request: wait for `closed` to know that the process has ended.
    this.#browser.send("Browser.close").catch(() => {}); // the browser has already ended
  }

  async run<T>(script: string): Promise<T> {
    // A promise is awaited, and the result is copied as JSON, so a script can't return functions
    // or DOM nodes usefully.
    const params = { expression: script, awaitPromise: true, returnByValue: true };
    const { result, exceptionDetails: fault } = await this.#command("Runtime.evaluate", params);
    if (fault) throw new Error(fault.exception?.description ?? fault.text);
    return result.value;
  }

  async emulateSize(size: Size | null): Promise<void> {
    // Changes the layout of the page, not the bounds of the window, so `#size` is unaffected.
    if (size) {
      await this.#command("Emulation.setDeviceMetricsOverride", { ...size, deviceScaleFactor: 1, mobile: false });
    } else {
      await this.#command("Emulation.clearDeviceMetricsOverride");
    }
  }
}
