/**
 * The game in a window of its own, with a service of its own: `npm run desktop`. It lasts until the window is closed.
 * `DROVANNE_SMOKE=1` lets the game check itself instead, and `DROVANNE_UI_TEST=1` leaves it to tools from outside; both
 * begin with nothing and show nothing.
 */
import { mkdirSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { startServer } from "../service/server.ts";
import { browserHost } from "./browser-window.ts";
import { isFirstWindow } from "./first-window.ts";
import type { ShellWindow, WindowOptions } from "./host.ts";
import { createAnswers } from "./requests.ts";
import { KNOWN_DEVICE, printConsole, selfCheck } from "./self-check.ts";
import { openExternal } from "./system-browser.ts";

const smokeMode = process.env.DROVANNE_SMOKE === "1";
const uiTestMode = process.env.DROVANNE_UI_TEST === "1";

/** The system's place for what programs keep for a player. */
function appData(): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === "win32") return APPDATA || join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return XDG_CONFIG_HOME || join(homedir(), ".config");
}

/** Where the player's progress, settings and service lie. The name is that of the game's first versions, whose players go on. */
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

/** Lasts until everything that it has started has ended. */
async function openGame(): Promise<void> {
  const isHidden = smokeMode || uiTestMode;
  const folder = makeUserFolder();
  let opening: Promise<ShellWindow> | undefined;
  if (!isHidden && !(await isFirstWindow(folder, async () => (await opening)?.show()))) return;

  const server = await startServer({ port: 0, dataDir: join(folder, "service") });
  try {
    const answer = createAnswers(openExternal);
    const options: WindowOptions = {
      folder,
      isHidden,
      answer: async (request) => answer(request, await opening),
      onNewWindow: openExternal,
      ...(smokeMode && { onConsole: printConsole, firstScript: KNOWN_DEVICE }),
    };
    opening = browserHost(Number(new URL(server.address).port)).openWindow(options);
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
