/** The website's page reloads to load a newer build, as soon as the player is in the menu. */
import { buildName } from "../core/browser/build-kind";
import { ops } from "../core/operations";
import { run } from "../core/state/run";
import { saveAll } from "../progression/record/progress-store";
import { fetchRelease } from "./release";
import { maySafelyReload } from "./safe-reload";
import { hideUpdateBanner, showUpdateBanner } from "./update-banner";

const RETRY_MS = 2000;
/** Time to save, and for the player to read the message. */
const RELOAD_DELAY_MS = 1200;
const NOTICE_MS = 5000;
const NOTICE_ID = "dvUpd";

let newBuild = "";
let isReloading = false;
/** The player was notified during this run. */
let wasNotified = false;

export async function checkForNewBuild(): Promise<void> {
  const currentBuild = buildName();
  const { build } = await fetchRelease();
  if (!currentBuild || !build || build === currentBuild || !(await isBuildAvailable(build))) return;
  if (!newBuild) setInterval(reloadIfPossible, RETRY_MS);
  newBuild = build;
  reloadIfPossible();
}

/**
 * Whether a reload would really load that build, with all its files. If another server delivers the page, or a release
 * is still being copied, the page would reload the old build again and again, or one that doesn't start.
 */
async function isBuildAvailable(build: string): Promise<boolean> {
  try {
    const page = await fetch("./", { cache: "no-cache" });
    const files: string[] = (await page.text()).match(/code\/[^"]+/g) ?? [];
    if (!files.includes(`code/${build}`)) return false;
    const responses = await Promise.all(files.map((name) => fetch(`./${name}`, { method: "HEAD" })));
    return responses.every(({ ok }) => ok);
  } catch {
    return false;
  }
}

function reloadIfPossible(): void {
  if (isReloading) return;
  if (run.gameRunning) notifyDuringRun();
  else wasNotified = false;
  if (!navigator.onLine || !maySafelyReload()) return;
  isReloading = true;
  ops.endNotices(NOTICE_ID);
  showUpdateBanner("Updating", "to the new version…");
  saveAll();
  setTimeout(reload, RELOAD_DELAY_MS);
}

function reload(): void {
  if (maySafelyReload()) {
    location.reload();
    return;
  }
  // The player has started something in the meantime.
  isReloading = false;
  hideUpdateBanner();
}

/** During a run, shows a notice once. */
function notifyDuringRun(): void {
  if (wasNotified) return;
  wasNotified = true;
  const text = "New version ready. It will load when you are back in the menu.";
  ops.showMegaToast(text, "", { id: NOTICE_ID, ms: NOTICE_MS });
}
