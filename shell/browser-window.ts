/** The game's window as a host that drives a browser's: see `host.ts` for what each part of it means. */
import type { ChildProcess } from "node:child_process";
import { readFileSync } from "node:fs";
import type { Readable, Writable } from "node:stream";
import type { WindowState } from "../app/game/core/browser/desktop-shell.ts";
import { startBrowser } from "./browser-process.ts";
import { BrowserProtocol, type Fields } from "./browser-protocol.ts";
import type { ShellHost, ShellWindow, WindowOptions } from "./host.ts";
import { type Area, type Size, USUAL_AREA, windowSize } from "./window-size.ts";

/** The pilot's record belongs to this address, so it is the same at every start, whatever the port behind it. */
const HOST = "kalvion.localhost";
const ADDRESS = `http://${HOST}/`;

/** Shown until the bridge is in its place and the game's page may come. */
const FIRST_PAGE = "data:text/html,<title>Kalvion</title><body bgcolor=020711>";

const textOf = (name: string) => readFileSync(new URL(name, import.meta.url), "utf8");

/** `port`: where the game's page is served on this machine. */
export function browserHost(port: number): ShellHost {
  return {
    async openWindow(options) {
      const flags = [`--host-resolver-rules=MAP ${HOST}:80 127.0.0.1:${port}`];
      const [process, complaints] = startBrowser({ ...options, page: FIRST_PAGE, flags });
      const window = new BrowserWindow(process, options);
      try {
        await window.open();
        return window;
      } catch (error) {
        process.kill();
        throw new Error(`The browser could not open Kalvion's window: ${complaints() || error}`);
      }
    },
  };
}

/** A console's words as levels; all others are 1. */
const LEVELS: Record<string, number> = { debug: 0, verbose: 0, warning: 2, error: 3, assert: 3 };

class BrowserWindow implements ShellWindow {
  isClosed = false;
  mainFrame = "";
  readonly loaded: Promise<void>;
  readonly closed: Promise<void>;

  readonly #browser: BrowserProtocol;
  readonly #options: WindowOptions;
  /** The page, to the protocol. */
  #session = "";
  /** The frame of each script context in the page. */
  readonly #frames = new Map<number, string>();
  #windowId = 0;
  #least: Size = { width: 0, height: 0 };
  /** The last that the player has given the window, neither maximised nor full. */
  #size: Size = this.#least;
  #isResizable = true;

  constructor(process: ChildProcess, options: WindowOptions) {
    this.#options = options;
    this.#browser = new BrowserProtocol(process.stdio[3] as Writable, process.stdio[4] as Readable);
    this.closed = new Promise((resolve) => {
      const end = () => {
        this.isClosed = true;
        resolve();
      };
      process.once("exit", end).once("error", end);
    });
    this.loaded = this.#guardPage();
    this.loaded.catch(() => {}); // whoever waits for it hears of it
  }

  async open(): Promise<void> {
    const page = new Promise<Fields>((resolve) => this.#browser.on("Target.attachedToTarget", resolve));
    const attaching = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter: [{ type: "page" }] };
    await this.#browser.send("Target.setAutoAttach", attaching);
    const ended = this.closed.then((): Fields => Promise.reject(new Error("it has ended")));
    const { sessionId, targetInfo } = await Promise.race([page, ended]);
    this.#session = sessionId;
    this.mainFrame = targetInfo.targetId;
    this.#browser.on("Target.attachedToTarget", (other) => this.#refuseWindow(other.targetInfo));
    this.#browser.on("Target.detachedFromTarget", (gone) => gone.sessionId === sessionId && this.close());

    await this.#place();
    await this.#buildBridge();
    await this.#page("Page.enable");
    const documents = { urlPattern: "*", resourceType: "Document" };
    const patterns = ["Request", "Response"].map((requestStage) => ({ ...documents, requestStage }));
    await this.#page("Fetch.enable", { patterns });
    await this.#browser.send("Browser.grantPermissions", { permissions: [] }); // all others are refused
    await this.run(`location.replace("${ADDRESS}")`);
  }

  #page(command: string, params?: Fields): Promise<Fields> {
    return this.#browser.send(command, params, this.#session);
  }

  /** The page stays where it is: its own document may come, and come again, and no other. */
  #guardPage(): Promise<void> {
    return new Promise((resolve, reject) => {
      let hasCome = false;
      this.#browser.on("Fetch.requestPaused", ({ requestId, frameId, request, ...response }) => {
        const isGame = frameId === this.mainFrame && request.url.split(/[?#]/)[0] === ADDRESS;
        const code = response.responseErrorReason ?? response.responseStatusCode;
        const hasFailed = typeof code === "string" || code >= 400;
        if (isGame && hasFailed) reject(new Error(`${code}: ${request.url} could not be loaded`));
        hasCome ||= isGame && code !== undefined && !hasFailed;
        const going = isGame
          ? this.#page("Fetch.continueRequest", { requestId })
          : this.#page("Fetch.failRequest", { requestId, errorReason: "Aborted" });
        going.catch(() => {}); // it has gone by itself
      });
      this.#browser.on("Page.loadEventFired", () => hasCome && resolve());
    });
  }

  /** Another window has opened past the page's own ways to one. It goes before it shows anything. */
  #refuseWindow({ targetId }: Fields): void {
    this.#browser.send("Target.closeTarget", { targetId }).catch(() => {});
  }

  async #buildBridge(): Promise<void> {
    const browser = this.#browser;
    browser.on("Runtime.executionContextCreated", ({ context }) => {
      this.#frames.set(context.id, context.auxData.frameId);
    });
    browser.on("Runtime.executionContextsCleared", () => this.#frames.clear());
    browser.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      this.#answer(payload, executionContextId).catch(() => {}); // the page has gone meanwhile
    });
    browser.on("Page.windowOpen", ({ url }) => this.#options.onNewWindow(url));
    await this.#followConsole();
    await this.#page("Runtime.enable");
    await this.#page("Runtime.addBinding", { name: "kalvionRequest" });
    const source = textOf("page-bridge.js") + textOf("page-manners.js") + (this.#options.firstScript ?? "");
    await this.#page("Page.addScriptToEvaluateOnNewDocument", { source });
  }

  async #answer(payload: string, contextId: number): Promise<void> {
    const { id, name, argument } = JSON.parse(payload);
    if (name === "resized") return this.#followSize();
    const frame = this.#frames.get(contextId) ?? "";
    const answer = await this.#options.answer({ name, argument, window: this, frame });
    await this.#tell({ id, answer }, contextId);
  }

  async #tell(message: Fields, contextId?: number): Promise<void> {
    const expression = `dispatchEvent(new CustomEvent("kalvion-shell", { detail: ${JSON.stringify(message)} }))`;
    await this.#page("Runtime.evaluate", { expression, contextId });
  }

  async #followConsole(): Promise<void> {
    const { onConsole } = this.#options;
    if (!onConsole) return;
    const say = (level: string, text: string, { url = "", lineNumber = 0 }: Fields = {}) =>
      onConsole({ level: LEVELS[level] ?? 1, source: url, line: lineNumber, text });
    this.#browser.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
      say(type, args.map((part: Fields) => part.value ?? part.description ?? "").join(" "), stackTrace?.callFrames[0]);
    });
    this.#browser.on("Runtime.exceptionThrown", ({ exceptionDetails: fault }) => {
      say("error", fault.exception?.description ?? fault.text, fault);
    });
    this.#browser.on("Log.entryAdded", ({ entry }) => say(entry.level, entry.text, entry));
    await this.#page("Log.enable");
  }

  async #place(): Promise<void> {
    const asked =
      "({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })";
    const told = await this.run<Area>(asked);
    const area = told.width > 0 && told.height > 0 ? told : USUAL_AREA;
    const { start, least, isMaximised } = windowSize(area);
    this.#least = least;
    this.#size = start;
    this.#windowId = (await this.#browser.send("Browser.getWindowForTarget", { targetId: this.mainFrame })).windowId;
    const middle = (from: number, whole: number, part: number) => Math.round(from + Math.max(0, whole - part) / 2);
    const left = middle(area.left, area.width, start.width);
    const top = middle(area.top, area.height, start.height);
    await this.#setBounds({ left, top, ...start });
    if (isMaximised && !this.#options.isHidden) await this.#setBounds({ windowState: "maximized" });
  }

  async #getBounds(): Promise<Fields> {
    return (await this.#browser.send("Browser.getWindowBounds", { windowId: this.#windowId })).bounds;
  }

  async #setBounds(bounds: Fields): Promise<void> {
    await this.#browser.send("Browser.setWindowBounds", { windowId: this.#windowId, bounds });
  }

  /** A browser's window knows no least size and cannot be fixed, so it is put back. */
  async #followSize(): Promise<void> {
    const { windowState, width, height } = await this.#getBounds();
    if (windowState === "normal") {
      const least = this.#least;
      const wanted = { width: Math.max(width, least.width), height: Math.max(height, least.height) };
      if (this.#isResizable) this.#size = wanted;
      if (width !== this.#size.width || height !== this.#size.height) await this.#setBounds(this.#size);
    }
    await this.#tell({ kind: "windowState", detail: await this.getState() });
  }

  async getState(): Promise<WindowState> {
    return { fullscreen: (await this.#getBounds()).windowState === "fullscreen", resizable: this.#isResizable };
  }

  async setFullscreen(wanted: boolean): Promise<void> {
    // "normal" leads back to what was before, also to a maximised window; without a full screen it would end that.
    if ((await this.getState()).fullscreen !== wanted) {
      await this.#setBounds({ windowState: wanted ? "fullscreen" : "normal" });
    }
  }

  async setResizable(wanted: boolean): Promise<void> {
    this.#isResizable = wanted;
  }

  async show(): Promise<void> {
    if ((await this.#getBounds()).windowState === "minimized") await this.#setBounds({ windowState: "normal" });
    await this.#page("Page.bringToFront");
  }

  close(): void {
    this.#browser.send("Browser.close").catch(() => {}); // it has ended by itself
  }

  async run<T>(script: string): Promise<T> {
    const asked = { expression: script, awaitPromise: true, returnByValue: true };
    const { result, exceptionDetails: fault } = await this.#page("Runtime.evaluate", asked);
    if (fault) throw new Error(fault.exception?.description ?? fault.text);
    return result.value;
  }

  async measureAs(size: Size | null): Promise<void> {
    if (size) {
      await this.#page("Emulation.setDeviceMetricsOverride", { ...size, deviceScaleFactor: 1, mobile: false });
    } else {
      await this.#page("Emulation.clearDeviceMetricsOverride");
    }
  }
}
