/** Where the page cannot take itself to a newer version, it tells of one, and where it is to be had. */
import { type BuildKind, pageVersion } from "../core/browser/build-kind";
import { GAME_SITE, serviceRoot } from "../core/browser/service-address";
import { run } from "../core/state/run";
import { saveAll } from "../progression/record/progress-store";
import { askRelease, newer, safeLink } from "./release";
import { type BannerAction, hideBanner, showBanner } from "./update-banner";

const LOOK_MS = 2000;
const INSTALL_MS = 800;

const digitsOf = (version: unknown) => String(version ?? "").replace(/[^\d.]/g, "");

/** Nobody reads in a run: it waits for the run's end. */
function outsideRuns(tell: () => void): void {
  const timer = setInterval(() => {
    if (run.gameRunning) return;
    clearInterval(timer);
    tell();
  }, LOOK_MS);
}

/** The desktop window has downloaded an update. It is installed at once if the pilot likes, else when the game ends. */
export function offerInstallation(update: { version: string }): void {
  const restart = () => {
    saveAll();
    setTimeout(() => globalThis.virizaShell?.installUpdate(), INSTALL_MS);
  };
  outsideRuns(() =>
    showBanner(`Update ${digitsOf(update.version)} ready.`, "Restart to install it (your progress is saved).", [
      { label: "Restart now", act: restart },
      { label: "Later", act: hideBanner },
    ]),
  );
}

let isTold = false;

/** Tells once in the page's life. */
export async function lookForVersion(kind: BuildKind): Promise<void> {
  const present = pageVersion();
  if (isTold || !present || (kind !== "android" && kind !== "itch")) return;
  const release = await askRelease();
  const version = digitsOf(release.version);
  if (isTold || !newer(version, present)) return;
  isTold = true;
  outsideRuns(() => {
    if (kind === "android") {
      const link = safeLink(serviceRoot(), release.apk, "/downloads/Drovanne-Android.apk");
      showBanner(`New version ${version}`, "is available.", actions("Download", link, "Later"));
    } else {
      const link = safeLink(GAME_SITE, release.play, "/play/");
      const text = `is out on ${new URL(GAME_SITE).hostname} (same account and progress).`;
      showBanner(`Version ${version}`, text, actions("Play it", link, "Close"));
    }
  });
}

function actions(open: string, link: string | undefined, close: string): BannerAction[] {
  const way = link ? [{ label: open, act: () => void window.open(link, "_blank", "noopener") }] : [];
  return [...way, { label: close, act: hideBanner }];
}
