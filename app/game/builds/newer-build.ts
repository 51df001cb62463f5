/** A website's page loads a newer build by itself, the next time that its pilot sits in the menu. */
import { buildName } from "../core/build-kind";
import { ops } from "../core/operations";
import { run } from "../core/run";
import { tabStorageGet, tabStorageSet } from "../core/storage";
import { askRelease, saveAll } from "./release";
import { maySafelyReload } from "./safe-reload";
import { hideBanner, showBanner } from "./update-banner";

const TRY_MS = 2000;
/** Time to save, and to read what happens. */
const RELOAD_MS = 1200;
const NOTICE_MS = 5000;
const NOTICE = "dvUpd";
/** The build that this tab was last loaded anew for. */
const WANTED_KEY = "virizaWantedBuild";

let pending = "";
let isReloading = false;
/** The pilot knows, in this run. */
let isTold = false;

export async function lookForBuild(): Promise<void> {
  const own = buildName();
  const { build } = await askRelease();
  // Where the old build came back, the page is served by somebody else, and would come back again and again.
  if (!own || !build || build === own || build === tabStorageGet(WANTED_KEY)) return;
  if (!pending) setInterval(tryToLoad, TRY_MS);
  pending = build;
  tryToLoad();
}

function tryToLoad(): void {
  if (isReloading) return;
  if (run.gameRunning) tellInFlight();
  else isTold = false;
  if (!navigator.onLine || !maySafelyReload()) return;
  isReloading = true;
  ops.endNotices(NOTICE);
  showBanner("Updating", "to the new version…");
  saveAll();
  setTimeout(reload, RELOAD_MS);
}

function reload(): void {
  if (maySafelyReload()) {
    tabStorageSet(WANTED_KEY, pending);
    location.reload();
    return;
  }
  // The pilot was quicker.
  isReloading = false;
  hideBanner();
}

/** Over the fight a notice is enough, once in a run. */
function tellInFlight(): void {
  if (isTold) return;
  isTold = true;
  const text = "New version ready. It will load when you are back in the menu.";
  ops.showMegaToast(text, "", { id: NOTICE, ms: NOTICE_MS });
}
