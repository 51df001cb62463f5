/**
 * The game in a window of its own, with a service of its own: `npm run desktop`. It lasts until the window is closed.
 * With `DROVANNE_UI_TEST=1` it begins with nothing, shows nothing and is left to tools from outside.
 */
import { mkdirSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { startServer } from "../service/server.ts";
import { browserHost } from "./browser-window.ts";
import { isFirstWindow } from "./first-window.ts";
import type { ShellWindow, WindowOptions } from "./host.ts";
import { createAnswers } from "./requests.ts";
import { openExternal } from "./system-browser.ts";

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
  const folder = makeUserFolder();
  let opening: Promise<ShellWindow> | undefined;
  if (!uiTestMode && !(await isFirstWindow(folder, async () => (await opening)?.show()))) return;

  const server = await startServer({ port: 0, dataDir: join(folder, "service") });
  try {
    const answer = createAnswers(openExternal);
    const options: WindowOptions = {
      folder,
      isHidden: uiTestMode,
      answer: async (request) => answer(request, await opening),
      onNewWindow: openExternal,
    };
    opening = browserHost(Number(new URL(server.address).port)).openWindow(options);
    const window = await opening;
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.once(signal, () => window.close());
    window.loaded.catch((error) => {
      console.error(error.message);
      process.exitCode = 1;
      window.close();
    });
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
