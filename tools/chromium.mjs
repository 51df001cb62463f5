/** Finds Chromium for the desktop window, the tests and the benchmark, and installs it if necessary and possible. */
import { spawnSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "microsoft-edge",
  "microsoft-edge-stable",
];
const USUAL_PLACES = [
  "/snap/bin/chromium",
  "/opt/google/chrome/chrome",
  "/opt/microsoft/msedge/msedge",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe",
  "C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe",
  "C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe",
];

/** @param {string} path */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Returns the path of an installed Chromium, or undefined. The setting `KALVION_CHROMIUM` takes precedence. */
export function findChromium() {
  const setting = process.env.KALVION_CHROMIUM;
  if (setting) return isProgram(setting) ? setting : undefined;
  const onPath = (process.env.PATH ?? "").split(delimiter).flatMap((dir) => NAMES.map((name) => join(dir, name)));
  return [...onPath, ...USUAL_PLACES].find(isProgram);
}

/** Like `findChromium`, but installs a missing Chromium with apt. If that isn't possible, it throws an error. */
export function ensureChromium() {
  const found = findChromium();
  if (found) return found;
  if (process.env.KALVION_CHROMIUM)
    throw new Error(`KALVION_CHROMIUM names no program: ${process.env.KALVION_CHROMIUM}`);
  if (process.getuid?.() === 0 && spawnSync("apt-get", ["--version"]).status === 0) {
    console.log("Installing Chromium for the browser tests …");
    for (const args of [["update"], ["install", "-y", "chromium"]]) {
      const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
      const { status, stdout, stderr } = spawnSync("apt-get", args, {
        env,
        encoding: "utf8",
        stdio: ["ignore", "pipe", "pipe"],
      });
      if (status !== 0) console.error(`apt-get ${args.join(" ")} failed:\n${stdout}${stderr}`);
    }
  }
  const installed = findChromium();
  if (installed) return installed;
  throw new Error("The browser tests need Chromium. Install Chromium or Chrome, or set KALVION_CHROMIUM to its path.");
}
