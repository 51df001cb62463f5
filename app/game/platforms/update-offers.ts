/** For builds that can't update by themselves: tells the player about a new version, and where to get it. */
import { type BuildKind, pageVersion } from "../core/browser/build-kind";
import { GAME_SITE, serviceRoot } from "../core/browser/service-address";
import { run } from "../core/state/run";
import { saveAll } from "../progression/record/progress-store";
import { fetchRelease, firstSafeLink, newer } from "./release";
import { type BannerAction, hideUpdateBanner, showUpdateBanner } from "./update-banner";

const CHECK_MS = 2000;
const INSTALL_DELAY_MS = 800;

const versionDigits = (version: unknown) => String(version ?? "").replace(/[^\d.]/g, "");

/** Runs `show` once no run is going on. */
function whenNoRun(show: () => void): void {
  const timer = setInterval(() => {
    if (run.gameRunning) return;
    clearInterval(timer);
    show();
  }, CHECK_MS);
}

/**
 * The desktop window has downloaded an update. It is installed right away if the player agrees, otherwise when the game
 * is closed.
 */
export function offerUpdate(update: { version: string }): void {
  const restart = () => {
    saveAll();
    setTimeout(() => globalThis.virizaShell?.installUpdate(), INSTALL_DELAY_MS);
  };
  whenNoRun(() =>
    showUpdateBanner(
      `Update ${versionDigits(update.version)} ready.`,
      "Restart to install it (your progress is saved).",
      [
        { label: "Restart now", act: restart },
        { label: "Later", act: hideUpdateBanner },
      ],
    ),
  );
}

let wasOffered = false;

/** Checks for a new version, and tells the player about it once per page load. */
export async function checkForNewVersion(kind: BuildKind): Promise<void> {
  const currentVersion = pageVersion();
  if (wasOffered || !currentVersion || (kind !== "android" && kind !== "itch")) return;
  const release = await fetchRelease();
  const version = versionDigits(release.version);
  if (wasOffered || !newer(version, currentVersion)) return;
  wasOffered = true;
  whenNoRun(() => {
    if (kind === "android") {
      const link = firstSafeLink(serviceRoot(), release.apk, "/downloads/Drovanne-Android.apk");
      showUpdateBanner(`New version ${version}`, "is available.", bannerActions("Download", link, "Later"));
    } else {
      const link = firstSafeLink(GAME_SITE, release.play, "/play/");
      const text = `is out on ${new URL(GAME_SITE).hostname} (same account and progress).`;
      showUpdateBanner(`Version ${version}`, text, bannerActions("Play it", link, "Close"));
    }
  });
}

function bannerActions(open: string, link: string | undefined, close: string): BannerAction[] {
  const openAction = link ? [{ label: open, act: () => void window.open(link, "_blank", "noopener") }] : [];
  return [...openAction, { label: close, act: hideUpdateBanner }];
}
