/**
 * The desktop version, started by `npm run desktop`: a window and an online service of its own. The process runs until
 * the window is closed. With `DROVANNE_SMOKE=1` the game checks itself instead, and with `DROVANNE_UI_TEST=1` external
 * tools can control it; both start with empty data and a hidden window.
 */
import { mkdirSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { startServer } from "../service/server.ts";
import { openBrowserWindow } from "./browser-window.ts";
import { createRequestHandler } from "./page-requests.ts";
import { KNOWN_DEVICE, OWN_SERVICE, printConsole, selfCheck } from "./self-check.ts";
import type { ShellWindow, WindowOptions } from "./shell-window.ts";
import { isFirstInstance } from "./single-instance.ts";
import { openExternal } from "./system-browser.ts";

const smokeMode = process.env.DROVANNE_SMOKE === "1";
const uiTestMode = process.env.DROVANNE_UI_TEST === "1";

/** The system's folder for application data. */
function appData(): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === "win32") return APPDATA || join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return XDG_CONFIG_HOME || join(homedir(), ".config");
}

/**
 * The folder for the player's progress, settings and service data. Its name is that of the game's first versions, whose
 * players keep their progress.
 */
function userFolder(): string {
  if (smokeMode) return join(tmpdir(), `drovanne-smoke-${process.pid}`);
  if (uiTestMode) return join(tmpdir(), `drovanne-ui-${process.pid}`);
  return join(appData(), "Drovanne");
}

function makeUserFolder(): string {
  const folder = userFolder();
  try {
    mkdirSync(folder, { recursive: true });
    return folder;
  } catch (error) {
    console.warn("userData path kept as default:", (error as Error).message);
    const ownFolder = resolve(".data", "desktop");
    mkdirSync(ownFolder, { recursive: true });
    return ownFolder;
  }
}

/** Resolves once the window is closed and its service has stopped. */
async function openGame(): Promise<void> {
  const isHidden = smokeMode || uiTestMode;
  const folder = makeUserFolder();
  let opening: Promise<ShellWindow> | undefined;
  if (!isHidden && !(await isFirstInstance(folder, async () => (await opening)?.show()))) return;

  const server = await startServer({ port: 0, dataDir: join(folder, "service") });
  try {
    const handleRequest = createRequestHandler(openExternal);
    const options: WindowOptions = {
      folder,
      isHidden,
      onRequest: async (request) => handleRequest(request, await opening),
      onNewWindow: openExternal,
      ...(smokeMode && { onConsole: printConsole, firstScript: KNOWN_DEVICE + OWN_SERVICE }),
    };
    opening = openBrowserWindow(Number(new URL(server.address).port), options);
    const window = await opening;
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.once(signal, () => window.close());
    if (smokeMode) {
      process.exitCode = await selfCheck(window);
      window.close();
    } else {
      window.loaded.catch((error) => {
        console.error(error.message);
        process.exitCode = 1;
        window.close();
      });
    }
    await window.closed;
  } finally {
    await server.close();
  }
}

try {
  await openGame();
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
