/** A website's page loads a newer build by itself, the next time that its pilot sits in the menu. */
import { buildName } from "../core/browser/build-kind";
import { ops } from "../core/operations";
import { run } from "../core/state/run";
import { saveAll } from "../progression/record/progress-store";
import { askRelease } from "./release";
import { maySafelyReload } from "./safe-reload";
import { hideBanner, showBanner } from "./update-banner";

const TRY_MS = 2000;
/** Time to save, and to read what happens. */
const RELOAD_MS = 1200;
const NOTICE_MS = 5000;
const NOTICE = "dvUpd";

let pending = "";
let isReloading = false;
/** The pilot knows, in this run. */
let isTold = false;

export async function lookForBuild(): Promise<void> {
  const own = buildName();
  const { build } = await askRelease();
  if (!own || !build || build === own || !(await isServedHere(build))) return;
  if (!pending) setInterval(tryToLoad, TRY_MS);
  pending = build;
  tryToLoad();
}

/**
 * Whether this page would come back as that build, with all its code. Where somebody else than the service brings the page,
 * or a release is still on its way, the old one would come back again and again, or one that opens nothing.
 */
async function isServedHere(build: string): Promise<boolean> {
  try {
    const page = await fetch("./", { cache: "no-cache" });
    const code: string[] = (await page.text()).match(/code\/[^"]+/g) ?? [];
    if (!code.includes(`code/${build}`)) return false;
    const answers = await Promise.all(code.map((name) => fetch(`./${name}`, { method: "HEAD" })));
    return answers.every(({ ok }) => ok);
  } catch {
    return false;
  }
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
